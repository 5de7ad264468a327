// A document that has been drawn shows its signs also where the fonts are missing that it takes them from.
import { withCommonSigns } from '#shared/documents/symbol-fonts.ts';

/** Changes what has been drawn of a document: its styles, which hold the signs of its lists, and its words. */
export function drawSigns(drawn: readonly Node[]): void {
  for (const node of drawn) {
    if (node instanceof HTMLStyleElement) {
      node.textContent = node.textContent.replace(/content: "([^"]*)"([^}]*)/g, (_, sign, rest) => {
        const font = /font-family: *([^;]*)/.exec(rest)?.[1] ?? '';
        return `content: "${withCommonSigns(sign, font, '•')}"${rest}`;
      });
    } else {
      const words = document.createTreeWalker(node, NodeFilter.SHOW_TEXT);
      for (let text = words.nextNode(); text; text = words.nextNode()) {
        const font = text.parentElement?.closest<HTMLElement>('[style*="font-family"]')?.style.fontFamily ?? '';
        const common = withCommonSigns(text.nodeValue!, font);
        if (common !== text.nodeValue) text.nodeValue = common;
      }
    }
  }
}
