// Says in a few words what is selected on a page and where it stands, for people who know no selectors.
import type { Translate } from '../../core/words/translate.ts';

/** "in #intro" or "in .card": the innermost part of the selector that has a name; empty when none has. */
export function humanizeSelector(selector: string): string {
  const parts = selector.trim().split(/\s*>\s*|\s+/);
  for (const part of parts.reverse()) {
    const id = /#([a-z_][\w-]*)/i.exec(part)?.[1];
    if (id) return `in #${id}`;
    const name = /\.([a-z_][\w-]*)/i.exec(part)?.[1];
    if (name) return `in .${name}`;
  }
  return '';
}

/** The kinds of the first selected elements: "Paragraph × 2, Picture". Only neighbours are counted together. */
export function friendlyTagSummary(elements: readonly { tagName: string }[], t: Translate, max = 4): string {
  const runs: { label: string; length: number }[] = [];
  for (const { tagName } of elements.slice(0, max)) {
    const label = friendlyTagLabel(tagName, t);
    const last = runs.at(-1);
    if (last?.label === label) last.length++;
    else runs.push({ label, length: 1 });
  }
  return runs.map(({ label, length }) => (length === 1 ? label : `${label} × ${length}`)).join(', ');
}

/** What people call an element: a shape and a line are boxes like any other to the page. */
export function friendlyName(
  { tagName, attributes }: { tagName: string; attributes: Readonly<Record<string, string>> },
  t: Translate,
): string {
  if ('data-lx-line' in attributes) return t('elementKind.line');
  return 'data-lx-shape' in attributes ? t('elementKind.shape') : friendlyTagLabel(tagName, t);
}

/** What people call an element of this tag. */
export function friendlyTagLabel(tagName: string, t: Translate): string {
  return t(`elementKind.${elementKindOf(tagName)}`);
}

export function elementKindOf(tagName: string): string {
  return KIND_OF_TAG[tagName.toLowerCase()] ?? 'element';
}

const KIND_OF_TAG: Readonly<Record<string, string>> = {
  h1: 'heading',
  h2: 'heading',
  h3: 'heading',
  h4: 'heading',
  h5: 'heading',
  h6: 'heading',
  p: 'paragraph',
  span: 'text',
  strong: 'text',
  em: 'text',
  b: 'text',
  i: 'text',
  blockquote: 'quote',
  pre: 'code',
  code: 'code',
  ul: 'list',
  ol: 'list',
  li: 'listRow',
  a: 'link',
  button: 'button',
  img: 'picture',
  picture: 'picture',
  figure: 'figure',
  figcaption: 'caption',
  svg: 'drawing',
  canvas: 'drawing',
  video: 'video',
  audio: 'audio',
  iframe: 'embed',
  table: 'table',
  tr: 'tableRow',
  td: 'cell',
  th: 'cell',
  form: 'form',
  input: 'field',
  textarea: 'field',
  select: 'field',
  label: 'label',
  hr: 'line',
  section: 'section',
  article: 'section',
  header: 'section',
  footer: 'section',
  nav: 'section',
  aside: 'section',
  main: 'section',
};
