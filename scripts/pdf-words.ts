// What another program reads in a PDF, for browser tests: `commands.pdfWords`.
import { spawnSync } from 'node:child_process';

/** Null where `pdftotext` isn't installed. */
export function pdfWords(_context: unknown, base64: string): string | null {
  const { error, stdout } = spawnSync('pdftotext', ['-q', '-', '-'], { input: Buffer.from(base64, 'base64') });
  return error ? null : stdout.toString('utf8').trim();
}

declare module 'vitest/browser' {
  interface BrowserCommands {
    pdfWords(base64: string): Promise<string | null>;
  }
}
