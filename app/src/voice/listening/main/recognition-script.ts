import { NOT_UNDERSTOOD } from '../listening-texts.ts'

/**
 * Runs in the Windows system shell for as long as turns go well. The microphone is attached for the length of one turn
 * only, so what the assistant says between two turns is never heard.
 */
export const recognitionScript = `
$ErrorActionPreference = 'Stop'
[Console]::OutputEncoding = New-Object System.Text.UTF8Encoding $false
function Answer([string]$word, [string]$text) {
  [Console]::Out.WriteLine($word + ':' + [Convert]::ToBase64String([System.Text.Encoding]::UTF8.GetBytes($text)))
}
$engine = $null
try {
  Add-Type -AssemblyName System.Speech
  $recognizer = [System.Speech.Recognition.SpeechRecognitionEngine]::InstalledRecognizers() |
    Where-Object { $_.Culture.Name -like 'en-*' } | Select-Object -First 1
  if ($null -eq $recognizer) { throw 'No English Windows speech recognizer is installed.' }
  $engine = New-Object System.Speech.Recognition.SpeechRecognitionEngine $recognizer
  $engine.InitialSilenceTimeout = [TimeSpan]::FromSeconds(8)
  $engine.BabbleTimeout = [TimeSpan]::FromSeconds(3)
  $engine.EndSilenceTimeout = [TimeSpan]::FromMilliseconds(500)
  $engine.EndSilenceTimeoutAmbiguous = [TimeSpan]::FromMilliseconds(900)
  $engine.LoadGrammar((New-Object System.Speech.Recognition.DictationGrammar))
  [Console]::Out.WriteLine('READY')
  while ($null -ne ($line = [Console]::In.ReadLine())) {
    if ($line -cne 'LISTEN' -and $line -cne 'CONVERSE') { continue }
    $conversing = $line -ceq 'CONVERSE'
    $engine.EndSilenceTimeout = [TimeSpan]::FromMilliseconds($(if ($conversing) { 900 } else { 500 }))
    $engine.EndSilenceTimeoutAmbiguous = [TimeSpan]::FromMilliseconds($(if ($conversing) { 1400 } else { 900 }))
    $text = ''
    $failure = $null
    try {
      $engine.SetInputToDefaultAudioDevice()
      $result = $engine.Recognize([TimeSpan]::FromSeconds(14))
      if ($null -ne $result) {
        if ($conversing -and $result.Confidence -lt 0.55) { $failure = '${NOT_UNDERSTOOD}' } else { $text = $result.Text }
      }
    } catch {
      $failure = $_.Exception.GetBaseException().Message
    } finally {
      $engine.SetInputToNull()
    }
    if ($null -ne $failure) { Answer 'ERROR' $failure } else { Answer 'TEXT' $text }
  }
} catch {
  Answer 'ERROR' $_.Exception.GetBaseException().Message
} finally {
  if ($null -ne $engine) { $engine.Dispose() }
}
`
