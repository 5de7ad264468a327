// A reply that writes a page in marked sections ("=== HEAD ===", "=== BODY ===" and so on), read as far as it has
// arrived. A reply may start its page over: each attempt is a draft, and the newest one counts as soon as it has a body.
import { TagReader } from '#shared/page/markup-tags.ts';

/** The text of each section by its name, in upper case. */
export type Draft = Partial<Record<SectionName, string>>;
export type SectionName = 'HEAD' | 'SHARED CSS' | 'PAGE CSS' | 'CSS' | 'BODY' | 'HTML';

export interface BlockParts {
  head: string;
  css: string;
  body: string;
}

export function isInSections(reply: string): boolean {
  return /^[ \t]*={3,}[ \t]*(?:SHARED[ \t]+)?(?:HEAD|PAGE[ \t]+CSS|BODY|CSS|HTML)[ \t]*={3,}/im.test(reply);
}

/** All drafts, the newest last. There is always one, though it may be empty. */
export function drafts(reply: string): Draft[] {
  const all: Draft[] = [];
  let draft: Draft = {};
  const markers = findMarkers(reply);
  for (const [index, { name, end }] of markers.entries()) {
    if (!isSectionName(name)) continue;
    if (name in draft) {
      all.push(draft);
      draft = {};
    }
    draft[name] = withoutFence(reply.slice(end, markers[index + 1]?.start));
  }
  return [...all, draft];
}

/** What there is of the page, or null when the reply isn't written in sections. */
export function blockStreamParts(reply: string): BlockParts | null {
  if (!isInSections(reply)) return null;
  const newestFirst = drafts(withoutUnfinishedMarker(reply)).reverse();
  const pick = (...names: SectionName[]) => {
    for (const draft of newestFirst) {
      for (const name of names) if (draft[name]) return draft[name];
    }
    return '';
  };
  const [newest, ...earlier] = newestFirst.map((draft) => draft.BODY || draft.HTML || '');
  return {
    head: pick('HEAD'),
    css: [pick('SHARED CSS'), pick('PAGE CSS', 'CSS')].filter(Boolean).join('\n'),
    body: newest || upToLastTag(earlier.find(Boolean) ?? ''),
  };
}

/** A marker that is still being written would show for a moment as a part of the page. */
export function withoutUnfinishedMarker(text: string): string {
  return text.replace(/\n[ \t]*=[^\n<>]*$/, '');
}

export function upToLastTag(html: string): string {
  return html.slice(0, html.lastIndexOf('>') + 1);
}

/** The head and styles of a page, safe to put before its body: an element that isn't finished would swallow the body. */
export function headMarkup({ head, css }: BlockParts): string {
  const styles = css && `<style data-lx-page>${css.replace(/<\/(?=style)/gi, '<\\/')}</style>`;
  return finishedElements(head) + styles;
}

/** Other sections are not shown, but end the one before them. Their names stand alone on a line, in capitals. */
function findMarkers(reply: string): { name: string; start: number; end: number }[] {
  return [...reply.matchAll(MARKER)].flatMap((found) => {
    const [marker, written = '', behind = ''] = found;
    const name = written
      .trim()
      .toUpperCase()
      .replace(/[ \t]+/g, ' ');
    const standsAlone = written.trim() === name && !behind.trim();
    if (!isSectionName(name) && !standsAlone) return [];
    return [{ name, start: found.index, end: found.index + marker.length - behind.length }];
  });
}

const MARKER = /^[ \t]*={3,}[ \t]*([a-z][a-z \t]*(?::[^\n=]*)?)={3,}(.*)/gim;
const SECTION_NAMES = new Set<string>(['HEAD', 'SHARED CSS', 'PAGE CSS', 'CSS', 'BODY', 'HTML']);

function isSectionName(name: string): name is SectionName {
  return SECTION_NAMES.has(name);
}

/** The closing fence may not have arrived yet. */
function withoutFence(text: string): string {
  const inner = text.replace(/^\s*```[\w-]*[ \t]*(?:\r?\n)?/, '').trimEnd();
  return (inner.endsWith('```') ? inner.slice(0, -3) : inner).trim();
}

function finishedElements(head: string): string {
  const tags = new TagReader(head);
  let end = 0;
  while (tags.next()) {
    const holdsText = tags.kind === 'open' && /^(?:title|style|script|noscript|template)$/.test(tags.name);
    if (holdsText && !new RegExp(`</${tags.name}\\s*>`, 'i').test(head.slice(tags.end))) break;
    end = tags.end;
  }
  return head.slice(0, end);
}
