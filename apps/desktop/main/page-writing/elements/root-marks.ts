// The marks of a finished element: what it is in its document, that it is played, and no height that only a whole page has.
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import type { ElementSurface } from '#shared/page/making/element-job.ts';
import { attributeSpans, TagReader } from '#shared/page/markup-tags.ts';

export function markDocObject(markup: string, kind: string): string {
  return markFirst(markup, 'data-lx-object', kind);
}

export function markStage(markup: string, kind: string): string {
  return markFirst(markup, 'data-lx-stage', kind);
}

/** Whether it can be edited, and as what, is for the editor to say. */
export function dropEditability(markup: string): string {
  const tags = new TagReader(markup);
  let [kept, from] = ['', 0];
  while (tags.next()) {
    if (tags.kind !== 'open') continue;
    for (const { name, start, end } of attributeSpans(markup, tags.nameEnd)) {
      if (!EDITABILITY.has(name)) continue;
      kept += markup.slice(from, start);
      from = end;
    }
  }
  return kept + markup.slice(from);
}

/**
 * Takes out of the rule for the element's own class what would make it as large as a window. In a text and on a web page
 * its height is whatever it needs; on a slide it may fill its box.
 */
export function pageSizesRoot(markup: string, surface: ElementSurface): string {
  const [, classes = ''] =
    /^\s*<[a-z][^\s>]*(?:\s(?:"[^"]*"|'[^']*'|[^>"'])*?)?\sclass="([^"]*)"/i.exec(markup) ?? [];
  const root = classes.split(/\s+/).find((name) => /^lx-el-[a-z\d-]+$/i.test(name));
  if (!root) return markup;
  const rule = new RegExp(`((?:^|[}\\s>;])\\.${root}\\s*\\{)([^{}]*)\\}`, 'g');
  const isDropped = (declaration: string) =>
    PAGE_SIZED.test(declaration) || (surface !== 'deck' && DOC_HEIGHT.test(declaration));
  return markup.replace(/(<style\b[^>]*>)([\s\S]*?)(?=<\/style)/gi, (_, tag: string, css: string) => {
    return (
      tag +
      css.replace(rule, (_rule, head: string, body: string) => {
        const kept = declarationsOf(body.replace(/\/\*[\s\S]*?\*\//g, '')).filter((one) => !isDropped(one));
        return `${head}${kept.length > 0 ? `${kept.join('; ')};` : ''}}`;
      })
    );
  });
}

const EDITABILITY: ReadonlySet<string> = new Set(['contenteditable', ...ELEMENT_ID_ATTRS]);

/** Sizes and places that are counted from the window. */
const PAGE_SIZED =
  /^(?:(?:min-|max-)?(?:width|height|inline-size|block-size)|margin[\w-]*|inset[\w-]*|top|left|right|bottom)\s*:.*\d(?:[sld]?v(?:w|h|i|b|min|max))\b|^position\s*:\s*(?:fixed|sticky)\b/i;
/** Parts of a height that a text doesn't have. */
const DOC_HEIGHT = /^(?:min-|max-)?(?:height|block-size)\s*:\s*[\d.]+%/i;

function markFirst(markup: string, mark: string, kind: string): string {
  const tags = new TagReader(markup);
  while (tags.next()) {
    if (tags.kind !== 'open' || /^(?:style|script|link|meta)$/.test(tags.name)) continue;
    const names = new Set(attributeSpans(markup, tags.nameEnd).map(({ name }) => name));
    const hasKind = names.has('data-lx-element') || !/^[a-z][a-z\d-]*$/.test(kind);
    const added = (names.has(mark) ? '' : ` ${mark}`) + (hasKind ? '' : ` data-lx-element="${kind}"`);
    return markup.slice(0, tags.nameEnd) + added + markup.slice(tags.nameEnd);
  }
  return markup;
}

/** A ";" inside quotes or brackets ends nothing. */
function declarationsOf(body: string): string[] {
  const parts =
    body.match(/(?:"(?:\\.|[^"\\])*"|'(?:\\.|[^'\\])*'|\([^()]*(?:\([^()]*\)[^()]*)*\)|[^;])+/g) ?? [];
  return parts.map((part) => part.trim()).filter(Boolean);
}
