; A small installer with our hook in it, as the app's own has it.
Unicode true
Target amd64-unicode
!include LogicLib.nsh
!addplugindir /amd64-unicode "${FOLDER}"
!define APP_EXECUTABLE_FILENAME "QIV Tavrin.exe"
!define nsProcess::FindProcess `!insertmacro FindProcess`
!define nsProcess::Unload `!insertmacro UnloadLookup`
!macro FindProcess NAME ANSWER
  nsProcess::_FindProcess /NOUNLOAD `${NAME}`
  Pop ${ANSWER}
!macroend
!macro UnloadLookup
  nsProcess::_Unload
!macroend
!include "${HOOK}"

Name "QIV Tavrin"
OutFile "${FOLDER}/install.exe"
RequestExecutionLevel user

Section
  !insertmacro customCheckAppRunning
  SetOutPath $INSTDIR
  File "/oname=QIV Tavrin.exe" "${FOLDER}/new.exe"
  WriteUninstaller "$INSTDIR\uninstall.exe"
SectionEnd

Section Uninstall
  !insertmacro customCheckAppRunning
  Delete "$INSTDIR\QIV Tavrin.exe"
SectionEnd
