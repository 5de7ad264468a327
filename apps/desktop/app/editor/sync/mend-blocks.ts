// What is left of a paragraph or heading when two people have changed its tags at once, or when one has taken away what
// the other was writing in: a tag too many, or an end that is missing. Browsers would put the rest of the page into it.
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';

const HOLDERS =
  'address|article|aside|blockquote|body|caption|dd|details|div|dl|dt|fieldset|figcaption|figure|footer|form|header|hr|' +
  'li|main|nav|ol|pre|section|summary|table|tbody|td|tfoot|th|thead|tr|ul';
const TAG = new RegExp(`<(/?)(?:(p|h[1-6])|(?:${HOLDERS}))(?=[\\s>/])[^<>]*>`, 'gi');
const ID = new RegExp(` ${ELEMENT_ID_ATTR}="([^"]*)"`);
const EACH_ID = new RegExp(ID, 'g');

interface OpenBlock {
  index: number;
  end: number;
  name: string;
  id: string | undefined;
}

/**
 * The splices that mend the text, from its end to its start; none for a page in order. Everybody who meets the damage
 * may mend it: what is mended twice is found and mended again.
 */
export function mendBlocks(text: string): TextSplice[] {
  const splices: TextSplice[] = [];
  const put = (index: number, deleteCount: number, insert: string) =>
    splices.unshift({ index, deleteCount, insert });
  let open: OpenBlock | null = null;

  for (const match of text.matchAll(TAG)) {
    const { 0: tag, 1: slash, 2: name, index } = match;
    const end = index + tag.length;
    if (slash && name) {
      if (!open) put(index, tag.length, '');
      else if (open.name !== name) put(index, tag.length, `</${open.name}>`);
      open = null;
      continue;
    }
    const id = name && ID.exec(tag)?.[1];
    if (open) {
      const isEmpty = !text
        .slice(open.end, index)
        .replace(/<[^<>]*>/g, '')
        .trim();
      if (isEmpty) put(open.index, open.end - open.index, '');
      else if (id && id === open.id) {
        put(index, tag.length, '');
        continue;
      } else if (open.name !== 'p') put(index, 0, `</${open.name}>`);
    }
    open = name ? { index, end, name, id } : null;
  }
  for (const { 0: id, index } of text.matchAll(EACH_ID)) {
    const tag = text.lastIndexOf('<', index);
    const isInTag = tag > text.lastIndexOf('>', index);
    // Both have given the element its id, or its tag is gone.
    if (!isInTag || text.slice(tag, index).includes(id)) put(index, id.length, '');
  }
  return splices.sort((a, b) => b.index - a.index);
}
