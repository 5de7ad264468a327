// The blocks of a document: what stands below each other on its paper, in order.
import type { DocBlock } from '#shared/exports/model/doc-model.ts';
import { inlinesOf, listOf, SKIP, trimRuns } from './inlines.ts';

export function blocksOf(scope: Element, out: DocBlock[] = []): DocBlock[] {
  for (const el of scope.children) {
    if (el.matches(SKIP)) continue;
    if (/^h[1-6]$/.test(el.localName)) {
      out.push({
        kind: 'heading',
        level: Number(el.localName[1]),
        title: false,
        inlines: trimRuns(inlinesOf(el)),
      });
    } else if (el.matches('ul, ol')) out.push(listOf(el));
    else if (el.querySelector('p, h1, h2, h3, h4, h5, h6, ul, ol')) blocksOf(el, out);
    else out.push({ kind: 'para', subtitle: false, inlines: trimRuns(inlinesOf(el)) });
  }
  return out;
}
