import type { Random } from '../../../../scripts/seeded-random.ts';

/** For tests: puts a caret into the text, or selects a part of it, and says where. */
export function placeSelection(tab: HTMLElement, random: Random): string {
  const walker = document.createTreeWalker(tab, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) {
    const text = walker.currentNode as Text;
    if (/\S/.test(text.data) && text.parentElement!.isContentEditable) texts.push(text);
  }
  if (!texts.length) return 'nowhere';
  const place = () => {
    const index = random(texts.length);
    return { index, offset: random(texts[index]!.length + 1) };
  };
  const from = place();
  const to = random(2) ? from : place();
  getSelection()!.setBaseAndExtent(texts[from.index]!, from.offset, texts[to.index]!, to.offset);
  return `at ${from.index}:${from.offset}${to === from ? '' : ` to ${to.index}:${to.offset}`}`;
}
