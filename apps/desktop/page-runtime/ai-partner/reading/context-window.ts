/** The stretch of a long page that goes with a request. All headings go along, so that the writer knows the rest. */

const SHARE_BEFORE = 0.7;
const TRIES = 6;

export function docAroundCaret(doc: string, blockLine: string, limit = 150_000, previousLine = ''): string {
  if (doc.length <= limit) return doc;
  const lines = doc.split('\n');
  const heads = lines.filter(isHeading).join('\n').length;
  const caret = caretIn(doc, blockLine, previousLine);
  const least = Math.floor(limit / 2);
  let room = Math.max(least, limit - heads);
  let text = '';
  // Whole lines at the window's ends and the marks of what is left out take some room themselves.
  for (let tries = 0; tries < TRIES; tries++) {
    const from = Math.max(0, Math.min(caret - Math.floor(room * SHARE_BEFORE), doc.length - room));
    text = linesAround(lines, from, from + room);
    if (text.length <= limit || room === least) break;
    room = Math.max(least, room - (text.length - limit));
  }
  return text.slice(0, limit);
}

function linesAround(lines: readonly string[], from: number, to: number): string {
  const kept: string[] = [];
  let start = 0;
  let isGap = false;
  for (const line of lines) {
    const isInside = start + line.length >= from && start <= to;
    start += line.length + 1;
    if (isInside) kept.push(line);
    else if (isHeading(line)) kept.push(...(isGap ? ['…'] : []), line);
    isGap = !isInside && !isHeading(line);
  }
  if (isGap) kept.push('…');
  return kept.join('\n');
}

function isHeading(line: string): boolean {
  return /^#{1,6}\s/.test(line);
}

/** A block that has just been begun says the same as many a word above it. */
function caretIn(doc: string, blockLine: string, previousLine: string): number {
  const [own, previous] = [blockLine.trim(), previousLine.trim()];
  const above = previous ? doc.indexOf(previous) : -1;
  const from = above < 0 ? 0 : above + previous.length;
  return own ? Math.max(from, doc.indexOf(own, from)) : from;
}
