// Lines that the teammate's own program writes: a time, a level, a tag, and what happened as names and numbers. It prints to
// the process's streams, or to the console where there are none.

export { errCode } from '../crypto/err-code.ts';

export type AgentLogLevel = keyof typeof RANKS;
export type AgentLogSink = (level: AgentLogLevel, tag: string, message: string, fields?: object) => void;

export interface AgentLogger {
  readonly tag: string;
  isEnabled(level: AgentLogLevel): boolean;
  debug(message: string, fields?: object): void;
  info(message: string, fields?: object): void;
  warn(message: string, fields?: object): void;
  error(message: string, fields?: object): void;
  /** Under that tag alone. */
  child(tag: string): AgentLogger;
}

/** By default, the lowest level that is written. */
const RANKS = { debug: 0, info: 1, warn: 2, error: 3 };
const LEVEL_VARIABLE = 'TEAMMATE_LOG_LEVEL';

export function createAgentLogger({
  level = levelOfEnvironment(),
  sink = consoleSink,
  tag = '[teammate-agent]',
}: {
  level?: AgentLogLevel;
  sink?: AgentLogSink;
  tag?: string;
} = {}): AgentLogger {
  const isEnabled = (asked: AgentLogLevel) => RANKS[asked] >= RANKS[level];
  const writer = (as: AgentLogLevel) => (message: string, fields?: object) => {
    if (!isEnabled(as)) return;
    try {
      sink(as, tag, message, fields);
    } catch {
      // Nobody fails because of a log line.
    }
  };
  return {
    tag,
    isEnabled,
    debug: writer('debug'),
    info: writer('info'),
    warn: writer('warn'),
    error: writer('error'),
    child: (other) => createAgentLogger({ level, sink, tag: other }),
  };
}

export const consoleSink: AgentLogSink = (level, tag, message, fields) => {
  const told = Object.entries(fields ?? {}).filter(([, value]) => value !== undefined && value !== null);
  const line = [
    new Date().toISOString(),
    level.toUpperCase(),
    tag,
    message,
    ...told.map(([name, value]) => `${name}=${value}`),
  ].join(' ');
  const { stdout, stderr } = processHere();
  if (stdout && stderr) (level === 'error' ? stderr : stdout).write(`${line}\n`);
  else if (level === 'error') console.error(line);
  else console.log(line);
};

function levelOfEnvironment(): AgentLogLevel {
  const named = processHere().env?.[LEVEL_VARIABLE]?.trim().toLowerCase();
  return named && Object.hasOwn(RANKS, named) ? (named as AgentLogLevel) : 'info';
}

interface ProcessHere {
  env?: Record<string, string | undefined>;
  stdout?: { write(text: string): void };
  stderr?: { write(text: string): void };
}

function processHere(): ProcessHere {
  return (globalThis as { process?: ProcessHere }).process ?? {};
}
