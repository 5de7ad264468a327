// Finds what was meant to be replaced before anybody else sees a page: "[Your name]", "Lorem ipsum", "Add your text here".
// The page may be anything, so it is read in one pass whatever it holds.
import { PENDING_ATTR } from '#shared/page/making/pending-block.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { oneLine } from '#shared/text/one-line.ts';

export interface LeftoverFinding {
  /** As it was met first. */
  text: string;
  count: number;
}

const PLACEHOLDERS = [
  // "[12]" and "[3, p. 4]" are references, "[...]" and "[sic]" stand in quotations, and "[  ]" is a box to tick.
  /\[(?!(?:[\d\s.,;:–-]|\b(?:pp?|S|ff?|Nr|no)\b|sic!?)+\])[^[\]\n]{2,60}\]/g,
  /\{\{[^{}\n]{1,60}\}\}/g,
  /<<[^<>\n]{2,60}>>/g,
  /\blorem ipsum(?: dolor(?: sit(?: amet)?)?)?/gi,
  /\b(?:TODO|TBD|TBC|FIXME)\b:?/g,
  /\bX{4,}\b/g,
  /_{4,}/g,
  /\b(?:your|company|product|client|event) (?:name|logo|title|address|e-?mail|phone number|tagline) here\b/gi,
  /\b(?:placeholder|sample|dummy|example) (?:text|title|image|heading|paragraph)\b/gi,
  /\b[\w.]+@(?:example|yourcompany|yourdomain|company)\.(?:com|org|net)\b/gi,
  /\b(?:www\.)?(?:yourwebsite|yourdomain|yourcompany|yoursite)\.\w{2,6}\b/gi,
  /\(?\b555\)?[-. ]?01\d\d\b|\b123[-. ]456[-. ]7890\b/g,
];
/** Words to whoever writes the page. */
const INSTRUCTION =
  /\b(?:(?:add|write|insert|put|type|paste|enter|describe|list|explain) (?:a |an |the |your |some |one or two |more )[^.!?\n]{2,70}? here\b|(?:replace|edit|change|swap|delete|remove) this (?:text|title|heading|paragraph|line|image|picture|sentence|section)\b[^.!?\n]{0,60}|click (?:here )?to (?:edit|add)\b[^.!?\n]{0,40})/gi;
/** The page tells its visitor what will show there. */
const TOLD_TO_VISITORS =
  /\b(?:will|is going to|are going to) (?:appear|show|be shown|stand|be listed)\b|\b(?:appears?|shows? up) here\b/i;
/** What belongs to the controls that visitors use. */
const VISITOR_HINTS =
  'label, legend, button, output, option, [role="status"], [role="alert"], [aria-live], [contenteditable="true"], [data-lx-hint]';
const SHORTEST = 4;
const LONGEST_REQUEST = 80;

const HIDDEN = new Set(['script', 'style', 'noscript', 'template', 'svg']);
const INLINE = new Set('b i em strong span a u small mark sup sub code'.split(' '));
const ENTITIES: Record<string, string> = {
  '&nbsp;': ' ',
  '&amp;': '&',
  '&#39;': "'",
  '&apos;': "'",
  '&quot;': '"',
};

/** The page's text as people read it, a line for each block. */
export function visibleText(html: string): string {
  return withoutTags(html)
    .replace(/&(?:nbsp|amp|#39|apos|quot);/g, (entity) => ENTITIES[entity]!)
    .replace(/[ \t\r\f\v]+/g, ' ')
    .replace(/ ?\n[ \n]*/g, '\n');
}

/** The most frequent ones first. */
export function findLeftoverText(html: string, limit = 5): LeftoverFinding[] {
  if (!html) return [];
  const found = new Map<string, LeftoverFinding>();
  const note = (match: string): void => {
    // A worksheet has many lines to write on, and a letter one that was forgotten: they are one finding.
    const text = match.trim().replace(/^_+$/, '____');
    if (text.length < SHORTEST) return;
    const known = found.get(text.toLowerCase());
    if (known) known.count += Number(text !== '____');
    else found.set(text.toLowerCase(), { text, count: 1 });
  };
  const text = visibleText(html);
  for (const pattern of PLACEHOLDERS) for (const [match] of text.matchAll(pattern)) note(match);

  const page = new DOMParser().parseFromString(html, 'text/html');
  // Asked of Vyr, and not made yet: nobody on the web sees it.
  for (const card of page.querySelectorAll(`[${PENDING_ATTR}]`))
    note(cutWhole(oneLine(card.textContent), LONGEST_REQUEST));
  const scripts = folded([...page.scripts].map((script) => script.textContent).join('\n'));
  for (const hint of page.querySelectorAll(VISITOR_HINTS)) hint.remove();
  for (const [match] of visibleText(page.body.innerHTML).matchAll(INSTRUCTION)) {
    if (!TOLD_TO_VISITORS.test(match) && !scripts.includes(folded(match.trim()))) note(match);
  }
  return [...found.values()].sort((a, b) => b.count - a.count).slice(0, limit);
}

function folded(text: string): string {
  return text.toLowerCase().replace(/\s+/g, ' ');
}

/** Inline tags leave nothing, hidden elements and comments a blank, all other tags a line break. */
function withoutTags(html: string): string {
  const next = { comment: ends(html, /-->/g), tag: ends(html, />/g) };
  const closing = new Map([...HIDDEN].map((name) => [name, ends(html, new RegExp(`</${name}[^<>]*>`, 'gi'))]));
  let text = '';
  let at = 0;
  for (;;) {
    const start = html.indexOf('<', at);
    if (start < 0) return text + html.slice(at);
    text += html.slice(at, start);
    const comment = html.startsWith('<!--', start) ? next.comment(start + 4) : null;
    const [, slash, name = ''] = TAG.exec(html.slice(start, start + 24)) ?? [];
    const end = comment ?? next.tag(start);
    if (end === null) return text + html.slice(start);
    const tag = name.toLowerCase();
    at = end;
    if (comment) text += ' ';
    else if (slash === undefined) {
      text += '<';
      at = start + 1;
    } else if (HIDDEN.has(tag) && !slash) {
      // Without a closing tag, the element ends with its opening one.
      at = closing.get(tag)!(end) ?? end;
      text += ' ';
    } else if (!INLINE.has(tag)) text += '\n';
  }
}

/** A name only counts when it ends there. */
const TAG = /^<(\/?)(?:([a-z][a-z\d]*)(?=[\s/>])|[a-z!?])/i;

/** Finds where the next match ends. To be asked in rising order: once there is none, nothing is read again. */
function ends(html: string, pattern: RegExp): (from: number) => number | null {
  let found: { start: number; end: number } | null | undefined;
  return (from) => {
    if (found === null || (found && found.start >= from)) return found?.end ?? null;
    pattern.lastIndex = from;
    const match = pattern.exec(html);
    found = match && { start: match.index, end: pattern.lastIndex };
    return found?.end ?? null;
  };
}
