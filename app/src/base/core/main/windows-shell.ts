import { win32 } from 'node:path'

/** The system's own PowerShell. By its bare name, one that lies in the folder of another program could be started. */
export function windowsShell(): string {
  const system = process.env.SystemRoot ?? 'C:\\Windows'
  return win32.join(system, 'System32', 'WindowsPowerShell', 'v1.0', 'powershell.exe')
}
