// The log of the AI on this computer, for lines of text. How much of it shows is set in LOG_LEVEL.

export type LogLevel = 'debug' | 'info' | 'warn' | 'error';

export interface DeviceLogger extends Record<LogLevel, (message: string) => void> {
  isLevelEnabled(level: string): boolean;
}

const LEVELS: readonly LogLevel[] = ['debug', 'info', 'warn', 'error'];

export function consoleLogger(tag = '[ai-device]', level = process.env.LOG_LEVEL): DeviceLogger {
  const shown = LEVELS.slice(LEVELS.indexOf(lowestOf(level)));
  const isLevelEnabled = (asked: string) => (shown as readonly string[]).includes(asked);
  const print = (at: LogLevel) => (message: string) => {
    // Some lines name their area themselves.
    if (isLevelEnabled(at)) console[at](message.startsWith(tag) ? message : `${tag} ${message}`);
  };
  return {
    debug: print('debug'),
    info: print('info'),
    warn: print('warn'),
    error: print('error'),
    isLevelEnabled,
  };
}

function lowestOf(level = ''): LogLevel {
  if (level === 'debug' || level === 'verbose') return 'debug';
  if (level === 'warn') return 'warn';
  return level === 'error' || level === 'fatal' ? 'error' : 'info';
}
