/** Shows in each box of live data what its source answers now. */

import { readerWords } from '#shared/page/dom/reader-words.ts';
import { LIVE_DATA_ATTR, LIVE_DATA_PARAMS, liveDataLines, liveDataPath } from '#shared/page/live-data.ts';
import { BLOCK_WORDS } from '#shared/page/reader-words.ts';
import { ask, drawBlocks, part } from './draw-blocks.ts';

drawBlocks({
  kind: 'liveData',
  selector: `[${LIVE_DATA_ATTR}]`,
  settings: [LIVE_DATA_ATTR, LIVE_DATA_PARAMS],
  css: `
    .first { font-size: 1.5em; font-weight: 600; line-height: 1.2; font-variant-numeric: tabular-nums; }
    .line { display: flex; justify-content: space-between; gap: 16px; font-size: 14px; line-height: 1.6; }
    .label { opacity: .75; }
  `,
  failed: 'liveDataFailed',
  // A slot shows the children that the block already has, so they stay in sight until the answer
  // comes.
  waiting: () => document.createElement('slot'),
  async draw(block) {
    const source = block.getAttribute(LIVE_DATA_ATTR) ?? '';
    const { data } = await ask<{ data?: unknown }>(liveDataPath(source, valuesOf(block)));
    // The first line becomes the large figure with its label above, the others rows below it. An
    // answer without lines leaves `first` undefined, and the reader gets a sentence instead.
    const [first, ...others] = liveDataLines(data);
    if (!first) return part('p', 'label', (await readerWords(block, BLOCK_WORDS)).words.liveDataEmpty);
    return part(
      'div',
      '',
      part('div', 'label', first.label),
      part('div', 'first', first.value),
      ...others.map(({ label, value }) =>
        part('div', 'line', part('span', 'label', label), part('span', '', value)),
      ),
    );
  },
});

/**
 * Text that does not parse counts as no values, so the source is still asked. The check for a
 * falsy value is needed because `typeof null` is "object" too; "null" and "5" both give an empty
 * record.
 */
function valuesOf(block: Element): Record<string, string> {
  try {
    const values: unknown = JSON.parse(block.getAttribute(LIVE_DATA_PARAMS) ?? '{}');
    return values && typeof values === 'object' ? (values as Record<string, string>) : {};
  } catch {
    return {};
  }
}
