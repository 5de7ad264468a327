/**
 * The frame's console. Debug and info lines show only when the level asks for them; warnings and errors always do,
 * unless the level is "silent". The level can be set from the console and is kept for this page.
 */

export const LOG_LEVELS = ['silent', 'error', 'warn', 'info', 'debug', 'verbose'] as const;
export type LogLevel = (typeof LOG_LEVELS)[number];

export const frameLog = {
  error: (...words: unknown[]) => shows('error') && console.error(...words),
  warn: (...words: unknown[]) => shows('warn') && console.warn(...words),
  info: (...words: unknown[]) => shows('info') && console.info(...words),
  debug: (...words: unknown[]) => shows('debug') && console.debug(...words),
};

/** Null forgets the kept level. A name that is no level is ignored. */
export function setLogLevel(wanted: string | null): void {
  if (wanted === null) {
    stored(() => localStorage.removeItem(STORAGE_KEY));
    level = DEFAULT_LEVEL;
    return;
  }
  if (!isLevel(wanted)) return;
  level = wanted;
  stored(() => localStorage.setItem(STORAGE_KEY, wanted));
  if (IN_PRODUCTION && TALKATIVE.has(wanted)) {
    console.warn(
      `%c[veskarune] Verbose logging enabled (${wanted}).\n` +
        "Diagnostic info may appear in this console. Run __veskarune.setLogLevel(null) or close DevTools when you're done.",
      'font-weight:bold;color:#b45309',
    );
  }
}

/** Takes up the kept level and puts `__veskarune.setLogLevel` into the console's reach. */
export function installFrameLog(): void {
  const kept = stored(() => localStorage.getItem(STORAGE_KEY));
  if (typeof kept === 'string' && isLevel(kept)) level = kept;
  Object.defineProperty(window, '__veskarune', { value: Object.freeze({ setLogLevel }), configurable: true });
}

const STORAGE_KEY = 'lx_log_level';
const IN_PRODUCTION = import.meta.env?.PROD === true;
const DEFAULT_LEVEL: LogLevel = IN_PRODUCTION ? 'warn' : 'info';
const TALKATIVE = new Set<LogLevel>(['debug', 'info', 'verbose']);

let level: LogLevel = DEFAULT_LEVEL;

function shows(wanted: LogLevel): boolean {
  return LOG_LEVELS.indexOf(wanted) <= LOG_LEVELS.indexOf(level);
}

function isLevel(name: string): name is LogLevel {
  return (LOG_LEVELS as readonly string[]).includes(name);
}

/** Storage can be switched off for a page; then nothing is kept. */
function stored<T>(use: () => T): T | null {
  try {
    return use();
  } catch {
    return null;
  }
}
