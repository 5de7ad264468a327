// Named console loggers. Every line begins with its module's tag in brackets; messages carry shapes (names, counts,
// statuses), never content. Warnings and errors are counted by tag whether or not they are printed.

export type LogLevel = 'debug' | 'info' | 'warn' | 'error';

export interface Logger {
  debug(message: string, ...more: unknown[]): void;
  info(message: string, ...more: unknown[]): void;
  warn(message: string, ...more: unknown[]): void;
  error(message: string, ...more: unknown[]): void;
  /** Ask before building details for a debug line, so that nothing is built while debug is off. */
  isEnabled(level: LogLevel): boolean;
  /** A logger whose tag is this one's, "/" and the sub-tag. */
  child(subTag: string): Logger;
}

/** The local storage key under which a developer names the lowest level to print. */
export const LOG_LEVEL_KEY = 'lx_log_level';

const LEVELS: LogLevel[] = ['debug', 'info', 'warn', 'error'];
const DEFAULT_LEVEL: LogLevel = 'warn';
const MOST_TAGS = 200;

const countsByTag = new Map<string, number>();
let lowestLevel: number | undefined;

export function createLogger(tag: string): Logger {
  const print = (level: LogLevel, message: string, more: unknown[]): void => {
    if (shouldLog(level)) console[level](`[${tag}]`, message, ...more.map(shortened));
  };
  return {
    debug: (message, ...more) => print('debug', message, more),
    info: (message, ...more) => print('info', message, more),
    warn: (message, ...more) => {
      noteTag(message);
      print('warn', message, more);
    },
    error: (message, ...more) => {
      noteTag(message);
      print('error', message, more);
    },
    isEnabled: shouldLog,
    child: (subTag) => createLogger(`${tag}/${subTag}`),
  };
}

/** An error is named in 80 characters: what follows may quote somebody's words. */
function shortened(detail: unknown): unknown {
  return detail instanceof Error ? String(detail).slice(0, 80) : detail;
}

/** For signing out: the device prints again what every device prints. */
export function clearLogLevelOverride(): void {
  lowestLevel = undefined;
  try {
    localStorage.removeItem(LOG_LEVEL_KEY);
  } catch {
    // None was set.
  }
}

/** How many warnings and errors each message tag has had on this page. */
export function loggedTagCounts(): ReadonlyMap<string, number> {
  return countsByTag;
}

function shouldLog(level: LogLevel): boolean {
  lowestLevel ??= LEVELS.indexOf(chosenLevel());
  return LEVELS.indexOf(level) >= lowestLevel;
}

function chosenLevel(): LogLevel {
  try {
    const chosen = localStorage.getItem(LOG_LEVEL_KEY) as LogLevel | null;
    return chosen && LEVELS.includes(chosen) ? chosen : DEFAULT_LEVEL;
  } catch {
    return DEFAULT_LEVEL;
  }
}

/** The tag of a message is the bracketed word that it begins with: "[auth-cookie] sync failed" counts there. */
function noteTag(message: unknown): void {
  const tag = /^\[([\w /-]{1,60})\]/.exec(String(message))?.[1] ?? 'untagged';
  if (countsByTag.size >= MOST_TAGS && !countsByTag.has(tag)) return;
  countsByTag.set(tag, (countsByTag.get(tag) ?? 0) + 1);
}
