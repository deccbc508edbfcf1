; Takes the place of the installer's own check, which would end a running app: somebody may be streaming with it.
; Setup and uninstaller only look, and step aside with exit code 1602 unless nothing of the app runs.
!macro customCheckAppRunning
  ${nsProcess::FindProcess} "${APP_EXECUTABLE_FILENAME}" $R0
  ${If} $R0 == 603 ; none
    ${nsProcess::FindProcess} "QIV-Voice-Catalog.exe" $R0
  ${EndIf}
  ${If} $R0 == 603
    ${nsProcess::FindProcess} "QIV-Broadcast-Capture.exe" $R0
  ${EndIf}
  ${If} $R0 != 603
    ${IfNot} ${Silent}
      ${If} $R0 == 0
        MessageBox MB_OK|MB_ICONINFORMATION "QIV Tavrin is still open. Close it normally, then run setup again. Setup has not stopped your app."
      ${Else}
        MessageBox MB_OK|MB_ICONEXCLAMATION "Setup could not confirm that QIV Tavrin is closed. Close Tavrin, then run setup again. If this message continues, contact QIV support."
      ${EndIf}
    ${EndIf}
    SetErrorLevel 1602
    Quit
  ${EndIf}
  ${nsProcess::Unload}
!macroend
