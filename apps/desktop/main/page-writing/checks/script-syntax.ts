// Whether a script can be read at all. Nothing here runs one.

import { type Options, type Program, parse } from 'acorn';
import { oneLine } from '#shared/text/one-line.ts';

const UPCOMING: Options = { ecmaVersion: 'latest' };
const MOST_OF_MESSAGE = 160;
const MOST_OF_LINE = 120;

/** Null when the script parses as it stands or as a module; else its first error, on one line. */
export function describeSyntaxError(body: string, forceModule = false): string | null {
  const asScript = forceModule ? null : failureOf(body, 'script');
  if (!forceModule && !asScript) return null;
  const asModule = failureOf(body, 'module');
  if (!asModule) return null;
  return described(asScript ?? asModule, body);
}

/** The syntax tree of a classic script; null when it doesn't parse. */
export function scriptTree(body: string): Program | null {
  try {
    return parse(body, { ...UPCOMING, sourceType: 'script', allowReturnOutsideFunction: true });
  } catch {
    return null;
  }
}

/** The syntax tree of a module; null when it doesn't parse. */
export function moduleTree(body: string): Program | null {
  try {
    return parse(body, { ...UPCOMING, sourceType: 'module' });
  } catch {
    return null;
  }
}

interface SyntaxFailure {
  message?: string;
  loc?: { line?: number; column?: number };
  line?: number;
  column?: number;
}

function failureOf(body: string, sourceType: 'script' | 'module'): SyntaxFailure | null {
  try {
    parse(body, { ...UPCOMING, sourceType });
    return null;
  } catch (error) {
    return error as SyntaxFailure;
  }
}

function described(failure: SyntaxFailure, body: string): string {
  const told = failure.message ?? '';
  const [, toldLine, toldColumn] = /\[(\d+):(\d+)\]/.exec(told) ?? [];
  const lineNumber = failure.loc?.line ?? failure.line ?? Number(toldLine);
  const column = failure.loc?.column ?? failure.column ?? Number(toldColumn);
  const message = oneLine(told.replace(/\s*\(\d+:\d+\)\s*$/, '')).slice(0, MOST_OF_MESSAGE) || 'syntax error';
  if (!lineNumber) return message;
  const text = (body.split('\n')[lineNumber - 1] ?? '').trim().slice(0, MOST_OF_LINE);
  return `${message} (line ${lineNumber}${column ? `, col ${column}` : ''})${text && `: ${text}`}`;
}
