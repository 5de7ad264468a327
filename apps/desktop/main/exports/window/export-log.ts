// What an export says while it works: one line for each message.

export interface ExportLog {
  log(message: unknown): void;
  warn(message: unknown): void;
  error(message: unknown): void;
  debug(message: unknown): void;
  isLevelEnabled(level: 'log' | 'warn' | 'error' | 'debug'): boolean;
}

export const EXPORT_TAG = '[export]';

export function exportLog(line: (text: string) => void): ExportLog {
  const isDebugging = process.env.LX_LOG_LEVEL === 'debug';
  const write = (message: unknown) => line(`${EXPORT_TAG} ${String(message)}`);
  return {
    log: write,
    warn: write,
    error: write,
    debug: (message) => isDebugging && write(message),
    isLevelEnabled: (level) => level !== 'debug' || isDebugging,
  };
}

/** An error on one line, after what was going on. */
export function errLine(error: unknown, prefix: string): string {
  const text = error instanceof Error ? error.message : String(error);
  return `${prefix}: ${text.split('\n')[0]}`;
}

/** Says that the page's own scripts failed, if they did. */
export function noteScriptErrors(handle: { line(text: string): void; scriptErrors(): number }): void {
  const count = handle.scriptErrors();
  if (count > 0) handle.line(`${EXPORT_TAG} the page's script threw ${count}x — what it draws may be blank`);
}
