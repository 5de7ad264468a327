// The log of the AI on this computer: one JSON line for each event, with names, counts and times, never content.

type Fields = Record<string, unknown>;

export const deviceAiLog = {
  /** Ask before building the fields of a debug line. */
  isLevelEnabled(level: string): boolean {
    const environment = (globalThis as { process?: { env?: Record<string, string | undefined> } }).process?.env;
    return level === 'debug' && environment?.LOG_LEVEL === 'debug';
  },
  debug: (event: string, fields?: Fields) => console.debug(line(event, fields)),
  info: (event: string, fields?: Fields) => console.info(line(event, fields)),
  warn: (event: string, fields?: Fields) => console.warn(line(event, fields)),
};

function line(event: string, fields?: Fields): string {
  return JSON.stringify({ tag: '[ai-device]', event, ...fields });
}
