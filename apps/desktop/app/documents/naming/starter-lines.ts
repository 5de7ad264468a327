// The lines that a new deck brings with it: they are not what the person has written.
import { readPage } from '#shared/documents/dom/read-page.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { starterDeckHtml } from '../../generation/blank-create/starter-deck.ts';

/** Empty when the deck can't be read. Each language is asked for once. */
export function starterFor(locale: string): Promise<ReadonlySet<string>> {
  let lines = known.get(locale);
  if (!lines) {
    lines = readStarter(locale).catch(() => new Set<string>());
    known.set(locale, lines);
  }
  return lines;
}

/** What stands in a page, and not in the starter. */
export function ownLines(outline: string, starter: ReadonlySet<string>): string {
  if (!starter.size) return outline;
  return outline
    .split('\n')
    .filter((line) => !starter.has(line.trim()))
    .join('\n');
}

const known = new Map<string, Promise<ReadonlySet<string>>>();

async function readStarter(locale: string): Promise<ReadonlySet<string>> {
  const html = await starterDeckHtml('', locale, getAuthToken(), { cover: false });
  return starterLines(readParsedHtml(html, readPage));
}

function starterLines(outline: string): ReadonlySet<string> {
  return new Set(
    outline
      .split('\n')
      .map((line) => line.trim())
      .filter((line) => line && !line.startsWith('---')),
  );
}
