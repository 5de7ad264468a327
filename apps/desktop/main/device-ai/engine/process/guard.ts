// A small program that ends the engine when ours has died without doing so. It waits at its input: our death closes that
// without a word.
import { powershellProgram } from '../../seal/powershell.ts';
import type { Command } from './sandbox.ts';

/** Only the process that it was started for is ended, not a later one with the same id. */
export const GUARD_SH = `
started() {
  if [ -r "/proc/$1/stat" ]; then sed 's/.*) //' "/proc/$1/stat" | cut -d' ' -f20
  else ps -o lstart= -p "$1"; fi 2>/dev/null
}
known=$(started "$1")
[ -n "$known" ] || exit 0
[ -z "$(cat)" ] || exit 0
[ "$(started "$1")" = "$known" ] && kill -9 "$1"
exit 0
`;

export function guardCommand(pid: number, platform: string = process.platform): Command {
  if (!Number.isSafeInteger(pid) || pid < 1) throw new Error('Invalid engine PID');
  if (platform !== 'win32') return { program: '/bin/sh', args: ['-c', GUARD_SH, 'lx-guard', `${pid}`] };
  const find = `Get-Process -Id ${pid} -ErrorAction SilentlyContinue`;
  const script = [
    `$engine = ${find}`,
    'if (-not $engine) { exit 0 }',
    '$started = $engine.StartTime',
    'if ([Console]::In.ReadToEnd().Length -gt 0) { exit 0 }',
    `$now = ${find}`,
    'if ($now -and $now.StartTime -eq $started) { Stop-Process -InputObject $now -Force }',
  ].join('; ');
  return { program: powershellProgram(), args: ['-NoProfile', '-NonInteractive', '-Command', script] };
}
