// Runs scripts in Windows' PowerShell, also with an administrator's rights when the person grants them.
import { type ExecFileException, execFile } from 'node:child_process';
import { join } from 'node:path';

export interface PowershellRunner {
  run(script: string): Promise<{ code: number; stdout: string }>;
  /** Windows asks the person first; false when they say no. */
  runElevated(script: string): Promise<boolean>;
}

const WITHIN_MS = 60_000;
/** The person may think about it. */
const ELEVATED_WITHIN_MS = 5 * 60_000;
const DECLINED = 1223;
const QUIET = ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass'];

/** The one that comes with the system, wherever else one of that name may lie. */
export function powershellProgram(env: NodeJS.ProcessEnv = process.env): string {
  const windows = env.SystemRoot || 'C:\\Windows';
  return join(windows, 'System32', 'WindowsPowerShell', 'v1.0', 'powershell.exe');
}

export function powershellRunner(timeout = WITHIN_MS, program = powershellProgram()): PowershellRunner {
  const runWithin = (script: string, milliseconds: number) =>
    new Promise<{ code: number; stdout: string }>((done) => {
      execFile(
        program,
        [...QUIET, '-EncodedCommand', encodedCommand(script)],
        { windowsHide: true, timeout: milliseconds, maxBuffer: 2 ** 20 },
        (error, stdout) => done({ code: codeOf(error), stdout }),
      );
    });
  return {
    run: (script) => runWithin(script, timeout),
    async runElevated(script) {
      const words = [...QUIET, '-WindowStyle', 'Hidden', '-EncodedCommand', encodedCommand(script)];
      const outer = `$ErrorActionPreference = 'Stop'
try {
  $inner = Start-Process -FilePath ${literal(program)} -Verb RunAs -Wait -PassThru -WindowStyle Hidden -ArgumentList ${words.map(literal).join(',')}
  exit $inner.ExitCode
} catch { exit ${DECLINED} }`;
      return (await runWithin(outer, ELEVATED_WITHIN_MS)).code === 0;
    },
  };
}

/** A text as PowerShell reads it: nothing in it is run. It takes curly quotes for straight ones. */
export function literal(text: string): string {
  return `'${text.replace(/['\u2018-\u201B]/g, '$&$&')}'`;
}

export function encodedCommand(script: string): string {
  return Buffer.from(script, 'utf16le').toString('base64');
}

function codeOf(error: ExecFileException | null): number {
  if (!error) return 0;
  return typeof error.code === 'number' ? error.code : 1;
}
