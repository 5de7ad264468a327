// Which tools stand in the bar when there is little room, and where the others are found.
import { isTextTool, type SelectionTool } from './selection-kind.ts';

/** From here on, the text tools stand in a panel of their own. */
export const COMPACT_TIER = 4;
export const LAST_TIER = 5;

const TEXT_FIRST: readonly SelectionTool[] = ['lists', 'link', 'clear'];
const COMPACT: readonly SelectionTool[] = [
  ...TEXT_FIRST,
  'font',
  'size',
  'style',
  'align',
  'animate',
  'duplicate',
];
const HIDDEN: readonly (readonly SelectionTool[])[] = [
  [],
  TEXT_FIRST,
  TEXT_FIRST,
  [...TEXT_FIRST, 'font'],
  COMPACT,
  [...COMPACT, 'layer', 'delete'],
];

export interface TierLayout {
  inline: SelectionTool[];
  /** In the More menu. */
  more: SelectionTool[];
  /** A button for the panel with the text tools. */
  aa: boolean;
  showKind: boolean;
  textInPanel: boolean;
}

export function inlineAt(tools: readonly SelectionTool[], tier: number): TierLayout {
  const hidden = HIDDEN[tier] ?? [];
  const textInPanel = tier >= COMPACT_TIER;
  return {
    inline: tools.filter((tool) => !hidden.includes(tool)),
    more: tools.filter(
      (tool) => hidden.includes(tool) && tool !== 'font' && !(textInPanel && isTextTool(tool)),
    ),
    aa: tier >= 3 && tools.includes('style'),
    showKind: tier < 2,
    textInPanel,
  };
}
