import { attributeSpans, attributeText, TagReader } from '#shared/page/markup-tags.ts';

/** Inputs that nobody fills in. */
const NO_CONTROL = new Set(['hidden', 'button', 'submit', 'reset', 'image']);

/** How many fields a page has to fill in. */
export function formControls(html: string): number {
  const tags = new TagReader(html);
  let count = 0;
  while (tags.next()) {
    if (tags.kind !== 'open') continue;
    if (tags.name === 'textarea' || tags.name === 'select') count++;
    if (tags.name !== 'input') continue;
    const type = attributeSpans(html, tags.nameEnd).find(({ name }) => name === 'type');
    if (!type || !NO_CONTROL.has(attributeText(html, type).trim().toLowerCase())) count++;
  }
  return count;
}
