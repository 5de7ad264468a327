// Finds sections, lines and words in a text for a model that asks for them.
import { oneLine } from '#shared/text/one-line.ts';

export interface TextSection {
  /** Empty for what stands before the first heading. */
  heading: string;
  /**
   * 1 to 6, the number of "#" marks; 0 for what stands before the first heading.
   */
  level: number;
  /** Line numbers from 1; both belong to it. */
  start: number;
  end: number;
}

/**
 * `context` holds up to two lines before the match and then up to two after it, without the match
 * itself and without a mark between them.
 */
export interface GrepHit {
  line: number;
  section: string;
  text: string;
  context: string[];
}

/**
 * When both are given, `section` wins and `lines` is ignored.
 */
export interface ReadOptions {
  section?: string;
  lines?: [start: number, end: number];
}

/**
 * Serves twice: as the length of a reading without a range, and as the number of lines that
 * grepText goes through between two looks at the clock.
 */
const LINES_AT_ONCE = 200;
const MOST_READ = 12_000;
const MOST_SEARCH_MS = 250;
/** Each is looked for in all texts, and a model can write thousands. */
export const MOST_WORDS = 50;

/**
 * Sections overlap: one reaches to the next heading of its own or a higher rank, so it holds its
 * subsections. They come in the order of their first lines.
 */
export function sectionsOf(text: string): TextSection[] {
  const lines = text.split('\n');
  const headings = lines.flatMap((line, at) => {
    const [, marks, heading] = /^(#{1,6})\s+(\S.*)$/.exec(line) ?? [];
    return marks ? [{ heading: heading!.trim(), level: marks.length, start: at + 1 }] : [];
  });
  // Without a heading this lies one past the last line, so the whole text becomes the single
  // section of level 0.
  const first = headings[0]?.start ?? lines.length + 1;
  const sections: TextSection[] = [];
  /** For each level, where the next heading stands that ends a section of it. */
  const ends = Array<number>(7).fill(lines.length);
  for (const heading of headings.toReversed()) {
    sections.push({ ...heading, end: ends[heading.level]! });
    // A heading ends sections of its own level and of deeper ones, so only those places are
    // filled. B in the example leaves level 1 alone, and A runs on past it.
    ends.fill(heading.start - 1, heading.level);
  }
  // Pushed last because the list is still backwards; the reversal puts it first.
  if (first > 1) sections.push({ heading: '', level: 0, start: 1, end: first - 1 });
  return sections.reverse();
}

export function findSection(sections: readonly TextSection[], wanted: string): TextSection | undefined {
  const name = normHeading(wanted);
  // A name of signs alone is empty by now, and each heading would include it.
  if (!name) return undefined;
  const named = sections
    .filter(({ heading }) => heading)
    .map((section) => [section, normHeading(section.heading)] as const);
  // An equal heading wins even when a merely similar one stands earlier.
  const equal = named.find(([, heading]) => heading === name);
  // The heading may hold the name, or a name of four characters or more may hold the heading: "the
  // budget table" finds "Budget". Headings that are empty after normalising are kept out of the
  // second case, since any name includes an empty text.
  const alike = named.find(
    ([, heading]) => heading.includes(name) || (name.length >= 4 && heading && name.includes(heading)),
  );
  return (equal ?? alike)?.[0];
}

/** `pattern`: plain text, with "|" between alternatives. */
export function grepText(text: string, pattern: string, most = 20, longest = 400): GrepHit[] {
  const isMatch = patternOf(pattern);
  const lines = text.split('\n');
  const sections = sectionsOf(text);
  const until = Date.now() + MOST_SEARCH_MS;
  const hits: GrepHit[] = [];
  for (const [at, line] of lines.entries()) {
    // The clock is read only at every 200th line. When time is up, the matches found so far are
    // returned and nothing says that the search was cut short.
    if (hits.length >= most || (at % LINES_AT_ONCE === 0 && Date.now() > until)) break;
    if (!isMatch(line)) continue;
    const number = at + 1;
    // Sections that hold the line are nested, and the innermost starts last, so findLast gives the
    // closest heading.
    hits.push({
      line: number,
      section: sections.findLast(({ start, end }) => start <= number && number <= end)?.heading ?? '',
      text: line.slice(0, longest),
      context: [...lines.slice(Math.max(0, at - 2), at), ...lines.slice(at + 1, at + 3)].map((one) =>
        one.slice(0, 200),
      ),
    });
  }
  return hits;
}

/** Numbered lines, as many as there is room for; what is left out is said. */
export function readText(text: string, { section, lines: range }: ReadOptions = {}, most = MOST_READ): string {
  const lines = text.split('\n');
  let [start, end] = [1, Math.min(LINES_AT_ONCE, lines.length)];
  if (section !== undefined) {
    const sections = sectionsOf(text);
    const found = findSection(sections, section);
    if (!found) {
      const headings = sections.filter(({ heading }) => heading).slice(0, 60);
      const named = headings.map(({ heading, level }) => `${'#'.repeat(level)} ${heading}`).join(' · ');
      return `(no section "${section.slice(0, 80)}" — its headings: ${named || 'none'})`;
    }
    ({ start, end } = found);
  } else if (range) {
    start = Math.max(1, Math.floor(range[0]));
    end = Math.min(lines.length, Math.max(start, Math.floor(range[1])));
  }
  let read = '';
  for (let number = start; number <= end; number++) {
    const line = `${number}: ${lines[number - 1]}`;
    const isLong = read.length + line.length + 1 > most;
    // Of a line that never fits, its beginning tells more than nothing.
    if (isLong && read) {
      // `number` is the first line that wasn't given, so reading on from it neither skips nor
      // repeats any.
      return `${read}(… cut at line ${number - 1} of ${end}; read on with lines: [${number}, ${end}])`;
    }
    // Reached with a long line only when nothing has been read yet. The 40 characters held back
    // leave room for the note that the line goes on.
    read += isLong ? `${line.slice(0, most - 40)} … (the line goes on)\n` : `${line}\n`;
  }
  // The number of lines is told only when the default range left some out. Whoever asked for a
  // section or a range knows that it is a part.
  const isWhole = section !== undefined || range || lines.length <= LINES_AT_ONCE;
  return read.slice(0, -1) + (isWhole ? '' : `\n(${lines.length} lines in all)`);
}

/** The place where most of the words stand together. `terms` are in lower case. */
export function excerptOf(text: string, terms: readonly string[]): string {
  const lower = text.toLocaleLowerCase();
  const found: { at: number; term: string }[] = [];
  for (const term of terms.filter(Boolean)) {
    // The 400 places are shared by all terms, not given to each, which bounds the comparison of
    // every place with every other below.
    for (
      let at = lower.indexOf(term);
      at !== -1 && found.length < 400;
      at = lower.indexOf(term, at + term.length)
    )
      found.push({ at, term });
  }
  if (found.length === 0) return '';
  found.sort((a, b) => a.at - b.at);
  let anchor = found[0]!.at;
  let most = 0;
  for (const { at } of found) {
    // Counts different terms within 160 characters from this place, so one word repeated ten times
    // is worth less than two words side by side.
    const near = new Set(found.filter((one) => one.at >= at && one.at <= at + 160).map(({ term }) => term))
      .size;
    // Only more terms move the anchor. As the places are sorted, the earliest of equally good ones
    // stays.
    if (near > most) [anchor, most] = [at, near];
  }
  let start = Math.max(0, anchor - 100);
  // Goes back by up to 40 characters more so as not to begin inside a word: for an anchor at 500,
  // from 400 to 360 at the furthest.
  while (start > Math.max(0, anchor - 140) && /\S/.test(text[start - 1]!)) start--;
  const rest = text.slice(anchor + 140, anchor + 340);
  const sentence = /[.!?](?=\s|$)|\n/.exec(rest);
  // Ends with the first sentence or line that closes 140 to 340 characters after the anchor. For
  // an anchor at 500 and a full stop at 30 in `rest`, that is 671, with the stop included; without
  // one it is 840.
  const end = sentence ? anchor + 140 + sentence.index + 1 : anchor + 340;
  return oneLine(text.slice(start, end));
}

function patternOf(pattern: string): (line: string) => boolean {
  // Empty alternatives are dropped, because the one after the bar in "tax|" would match every
  // line. Signs such as "." have no special meaning, as the lines are compared by plain inclusion.
  const wanted = pattern
    .toLocaleLowerCase()
    .split('|')
    .map((one) => one.trim())
    .filter(Boolean)
    .slice(0, MOST_WORDS);
  return (line) => {
    const lower = line.toLocaleLowerCase();
    return wanted.some((one) => lower.includes(one));
  };
}

/**
 * Turns each run of signs and spaces into one space, so "2. Budget & Plan" becomes "2 budget
 * plan". Letters and digits of any script are kept.
 */
function normHeading(heading: string): string {
  return heading
    .toLocaleLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();
}
