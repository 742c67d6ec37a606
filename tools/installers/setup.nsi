; The setup program for Windows. windows.ts says what to pack: PROGRAM is the folder, and FILES goes by name through
; whatever it holds. Both this and the uninstaller first have the app close itself, which saves every game.
Unicode true
Target amd64-unicode
ManifestDPIAware true
ManifestSupportedOS all
RequestExecutionLevel user
AllowSkipFiles off
!ifdef QUICK
  SetCompressor zlib
!else
  SetCompressor /SOLID lzma
!endif

!include MUI2.nsh
!include FileFunc.nsh
!include WinVer.nsh
!include x64.nsh
!include "${FILES}"

!define LISTED "Software\Microsoft\Windows\CurrentVersion\Uninstall\Quorvell"
!define UNINSTALLER "Uninstall Quorvell.exe"
!define IN_USE "A file of Quorvell is still in use"
!define AGAIN "${IN_USE}. Close Quorvell, or give your virus scanner a moment, then press “Retry”."

Name "Quorvell"
BrandingText " "
OutFile "${OUTPUT}"
InstallDir "$LOCALAPPDATA\Programs\Quorvell"
InstallDirRegKey HKCU "${LISTED}" "InstallLocation"
VIProductVersion "${NUMBER}"
VIFileVersion "${NUMBER}"
VIAddVersionKey "ProductName" "Quorvell"
VIAddVersionKey "CompanyName" "Quorvell"
VIAddVersionKey "FileDescription" "Quorvell Setup"
VIAddVersionKey "FileVersion" "${NUMBER}"
VIAddVersionKey "ProductVersion" "${NUMBER}"
VIAddVersionKey "LegalCopyright" "Quorvell"

!define MUI_ICON "${ICON}"
!define MUI_UNICON "${ICON}"
!define MUI_WELCOMEFINISHPAGE_BITMAP "${BESIDE}"
!define MUI_DIRECTORYPAGE_TEXT_TOP "You need no administrator for this. Your games are kept in another folder, and stay where they are."
!define MUI_PAGE_CUSTOMFUNCTION_LEAVE ownFolder
!insertmacro MUI_PAGE_DIRECTORY
!insertmacro MUI_PAGE_INSTFILES
!define MUI_FINISHPAGE_TITLE "Quorvell is installed"
!define MUI_FINISHPAGE_TEXT "You’ll find it in the Start menu and on the desktop. Press “Host Game”, and your friends join from any browser."
!define MUI_FINISHPAGE_RUN
!define MUI_FINISHPAGE_RUN_TEXT "Open Quorvell"
!define MUI_FINISHPAGE_RUN_FUNCTION openApp
!insertmacro MUI_PAGE_FINISH
!insertmacro MUI_UNPAGE_INSTFILES
!insertmacro MUI_LANGUAGE "English"

; Leaves with the error flag set when the copy in $0 still runs, or when another program holds a file of it. A virus
; scanner lets go after some seconds.
!macro closing un
Function ${un}closeApp
  DetailPrint "Closing Quorvell, so that every game is saved…"
  SetDetailsPrint none
  ExecWait '"$0\Quorvell.exe" "$0\desktop\close.js"'
  StrCpy $1 0
  ${Do}
    ClearErrors
    ; A program that runs can be renamed, but not written.
    ${If} ${FileExists} "$0\Quorvell.exe"
      FileOpen $2 "$0\Quorvell.exe" a
      FileClose $2
    ${EndIf}
    !insertmacro tryFiles
    ${IfNot} ${Errors}
      SetDetailsPrint lastused
      Return
    ${EndIf}
    Sleep 250
    IntOp $1 $1 + 1
  ${LoopUntil} $1 > 80
  SetDetailsPrint lastused
  SetErrors
FunctionEnd
!macroend
!insertmacro closing ""
!insertmacro closing "un."

Function .onInit
  ${IfNot} ${AtLeastWin10}
    MessageBox MB_OK|MB_ICONSTOP "Quorvell needs Windows 10 or newer. On this computer you can still join games in the browser." /SD IDOK
    SetErrorLevel 3
    Quit
  ${EndIf}
FunctionEnd

; Somebody's own folder stays their own. One that can't be written is refused before anything goes: on its page, which
; then stays, or where there is none, while installing.
Function ownFolder
  ${DirState} "$INSTDIR" $0
  ${If} $0 == 1
  ${AndIfNot} ${FileExists} "$INSTDIR\${UNINSTALLER}"
    StrCpy $INSTDIR "$INSTDIR\Quorvell"
  ${EndIf}
  ClearErrors
  CreateDirectory "$INSTDIR"
  GetTempFileName $0 "$INSTDIR"
  ${If} ${Errors}
    MessageBox MB_OK|MB_ICONEXCLAMATION "Nothing can be written to “$INSTDIR”. Choose another folder." /SD IDOK
    Abort "Nothing can be written to “$INSTDIR”, so nothing was changed."
  ${EndIf}
  Delete $0
FunctionEnd

; By the desktop, so that it isn't an administrator's even when this program is.
Function openApp
  Exec '"$WINDIR\explorer.exe" "$SMPROGRAMS\Quorvell.lnk"'
FunctionEnd

Section
  Call ownFolder
  ReadRegStr $0 HKCU "${LISTED}" "InstallLocation"
  ${If} $0 == ""
    StrCpy $0 "$INSTDIR"
  ${EndIf}
  ${If} ${FileExists} "$0\${UNINSTALLER}"
    ${Do}
      Call closeApp
      ${IfNot} ${Errors}
        ; It knows what it installed, which this one doesn't. From its own folder it can be waited for.
        ExecWait '"$0\${UNINSTALLER}" /S /again _?=$0' $1
        ${If} $1 == 0
          ${Break}
        ${EndIf}
      ${EndIf}
      ${If} ${Cmd} `MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "${AGAIN}" /SD IDCANCEL IDCANCEL`
        SetErrorLevel 2
        Abort "${IN_USE}, so nothing was changed."
      ${EndIf}
    ${Loop}
    Delete "$0\${UNINSTALLER}"
    RMDir "$0"
  ${EndIf}

  ; Before the files, so that where copying breaks off the next setup program knows the folder again.
  SetOutPath "$INSTDIR"
  WriteUninstaller "$INSTDIR\${UNINSTALLER}"
  WriteRegStr HKCU "${LISTED}" "DisplayName" "Quorvell"
  WriteRegStr HKCU "${LISTED}" "DisplayVersion" "${NUMBER}"
  WriteRegStr HKCU "${LISTED}" "Publisher" "Quorvell"
  WriteRegStr HKCU "${LISTED}" "DisplayIcon" "$INSTDIR\Quorvell.exe"
  WriteRegStr HKCU "${LISTED}" "InstallLocation" "$INSTDIR"
  WriteRegStr HKCU "${LISTED}" "UninstallString" '"$INSTDIR\${UNINSTALLER}" /asked'
  WriteRegStr HKCU "${LISTED}" "QuietUninstallString" '"$INSTDIR\${UNINSTALLER}" /S'
  WriteRegDWORD HKCU "${LISTED}" "EstimatedSize" ${KILOBYTES}
  WriteRegDWORD HKCU "${LISTED}" "NoModify" 1
  WriteRegDWORD HKCU "${LISTED}" "NoRepair" 1
  File /r "${PROGRAM}\*"

  ; Where the app starts, and so a folder that may go while it runs.
  SetOutPath "$PROFILE"
  ; Whoever has removed it from there needn't do it again.
  ${IfNot} ${FileExists} "$SMPROGRAMS\Quorvell.lnk"
  ${OrIf} ${FileExists} "$DESKTOP\Quorvell.lnk"
    CreateShortcut "$DESKTOP\Quorvell.lnk" "$INSTDIR\Quorvell.exe"
  ${EndIf}
  CreateShortcut "$SMPROGRAMS\Quorvell.lnk" "$INSTDIR\Quorvell.exe"
SectionEnd

; Leaves with the error flag set when something stayed.
Function un.removeProgram
  StrCpy $1 0
  ${Do}
    ClearErrors
    !insertmacro removeFiles
    ${IfNot} ${Errors}
      !insertmacro removeFolders
      ; Somebody else's file in one of them is no fault.
      ClearErrors
      Return
    ${EndIf}
    Sleep 500
    IntOp $1 $1 + 1
  ${LoopUntil} $1 > 20
  SetErrors
FunctionEnd

; Windows' own list and the app have asked already.
Function un.onInit
  ${GetParameters} $0
  ClearErrors
  ${GetOptions} $0 "/asked" $1
  ${If} ${Errors}
  ${AndIf} ${Cmd} `MessageBox MB_YESNO|MB_ICONQUESTION "Remove Quorvell from this computer? Your games stay." /SD IDYES IDNO`
    Quit
  ${EndIf}
FunctionEnd

Section "Uninstall"
  SetAutoClose true
  ${Do}
    StrCpy $0 "$INSTDIR"
    Call un.closeApp
    ${IfNot} ${Errors}
      Call un.removeProgram
      ${IfNot} ${Errors}
        ${Break}
      ${EndIf}
    ${EndIf}
    ${If} ${Cmd} `MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "${AGAIN}" /SD IDCANCEL IDCANCEL`
      SetErrorLevel 2
      Abort "${IN_USE}, so not all of it was removed."
    ${EndIf}
  ${Loop}

  ${GetParameters} $2
  ClearErrors
  ${GetOptions} $2 "/again" $3
  ${If} ${Errors}
    Delete "$SMPROGRAMS\Quorvell.lnk"
    Delete "$DESKTOP\Quorvell.lnk"
    DeleteRegKey HKCU "${LISTED}"
    Delete "$INSTDIR\${UNINSTALLER}"
    RMDir "$INSTDIR"
  ${EndIf}
SectionEnd
