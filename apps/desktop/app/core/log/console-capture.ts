// Keeps a bounded copy of what this page wrote to the console, newest line first, for support tickets.
// Console output itself is never lost or changed.

const METHODS = ['log', 'info', 'warn', 'error', 'debug'] as const;
type Method = (typeof METHODS)[number];

const MOST_LINES = 500;
const LONGEST_LINE = 2000;
const LONGEST_ARGUMENT = 800;

const lines: string[] = [];
let installed = false;

/** Starts the capture; further calls do nothing. */
export function installConsoleCapture(): void {
  if (installed || typeof console === 'undefined') return;
  installed = true;
  for (const method of METHODS) {
    const own = console[method].bind(console);
    console[method] = (...args: unknown[]) => {
      append(method, args);
      own(...args);
    };
  }
  if (typeof window === 'undefined') return;
  window.addEventListener('error', (event) => {
    append('error', [`[uncaught] ${event.message} at ${event.filename}:${event.lineno}:${event.colno}`]);
  });
  window.addEventListener('unhandledrejection', (event) => {
    append('error', [`[unhandled rejection] ${stringifyArg(event.reason)}`]);
  });
}

/** The captured console output as one text. Callers keep its start, which holds the latest lines. */
export function getConsoleCapture(): string {
  return lines.toReversed().join('\n');
}

function append(level: Method, args: unknown[]): void {
  try {
    const time = new Date().toISOString().slice(11, 23);
    lines.push(`${time} ${level}: ${args.map(stringifyArg).join(' ')}`.slice(0, LONGEST_LINE));
    if (lines.length > MOST_LINES) lines.splice(0, lines.length - MOST_LINES);
  } catch {
    // A line that cannot be written down is left out.
  }
}

function stringifyArg(value: unknown): string {
  if (typeof value === 'string') return value.slice(0, LONGEST_ARGUMENT);
  if (value instanceof Error)
    return (value.stack ?? `${value.name}: ${value.message}`).slice(0, LONGEST_ARGUMENT);
  if (typeof value !== 'object' || value === null) return String(value);
  if (typeof Node !== 'undefined' && value instanceof Node) return `<${value.nodeName.toLowerCase()}>`;
  return shortJson(value);
}

/** JSON cut short while it is made, so that a huge object costs no more than a small one. */
function shortJson(value: object): string {
  let room = 60;
  try {
    const text = JSON.stringify(value, (_key, item: unknown) => {
      if (--room < 0) return undefined;
      return typeof item === 'string' ? item.slice(0, 200) : item;
    });
    return (text ?? String(value)).slice(0, LONGEST_ARGUMENT);
  } catch {
    return Object.prototype.toString.call(value);
  }
}
