/**
 * Runs in the Windows system shell for as long as the app does. What to say arrives as data, one line a request, and is
 * never part of a script.
 */
export const synthesisScript = `
$ErrorActionPreference = 'Stop'
[Console]::OutputEncoding = New-Object System.Text.UTF8Encoding $false
Add-Type -AssemblyName System.Speech
$speaker = New-Object System.Speech.Synthesis.SpeechSynthesizer
[Console]::Out.WriteLine('READY')
while ($null -ne ($line = [Console]::In.ReadLine())) {
  try {
    $json = [System.Text.Encoding]::UTF8.GetString([Convert]::FromBase64String($line))
    $request = ConvertFrom-Json -InputObject $json
    $speaker.SelectVoice([string]$request.voice)
    $speaker.Rate = [int]$request.rate
    [Console]::Out.WriteLine('STARTED')
    if ($request.captureAudio) {
      $wav = New-Object System.IO.MemoryStream
      try {
        $speaker.SetOutputToWaveStream($wav)
        $speaker.Speak([string]$request.text)
        $speaker.SetOutputToNull()
        [Console]::Out.WriteLine('AUDIO:' + [Convert]::ToBase64String($wav.ToArray()))
      } finally {
        $speaker.SetOutputToNull()
        $wav.Dispose()
      }
    } else {
      $speaker.SetOutputToDefaultAudioDevice()
      $speaker.Speak([string]$request.text)
    }
    [Console]::Out.WriteLine('DONE')
  } catch {
    $message = [System.Text.Encoding]::UTF8.GetBytes($_.Exception.GetBaseException().Message)
    [Console]::Out.WriteLine('ERROR:' + [Convert]::ToBase64String($message))
  }
}
$speaker.Dispose()
`
