/** Whether a context menu offers a new link for the selected words, or to change the link at the caret. */
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { type TextOffsets, textOffsetsOf } from '../../core/ai-edits/text-offsets.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { tellSelector } from '../../core/identity/told-selectors.ts';
import { nearestListBlock } from '../blocks/chosen-blocks.ts';
import { selectedCodeLink } from '../links/code-link.ts';
import { editingElement, savedRange } from '../session/editing-state.ts';

/** The words that the last choice was about, for when the link's address is known. */
export let contextMenuTextRange: Range | null = null;
export let contextMenuTextOffsets: (TextOffsets & { hostId: string }) | null = null;

/** The command for the selection, or null when there is neither a link nor selected text. */
export function linkActionForSelection(): ToolbarAction | null {
  const selection = getSelection();
  const code = selectedCodeLink();
  if (code) return { command: 'editLink', value: tellSelector(code) };
  if (!editingElement) return null;
  const link = selection?.isCollapsed ? elementOf(selection.anchorNode)?.closest('a[href]') : null;
  if (link && editingElement.contains(link)) return { command: 'editLink', value: tellSelector(link) };
  const live = selection?.rangeCount && !selection.isCollapsed ? selection.getRangeAt(0) : savedRange;
  if (!live || live.collapsed) return null;
  try {
    const range = live.cloneRange();
    const host = nearestListBlock(range.startContainer) ?? editingElement;
    const offsets = textOffsetsOf(range, host);
    contextMenuTextRange = range;
    contextMenuTextOffsets = offsets && { ...offsets, hostId: getOrAssignElementId(host) };
    return { command: 'addLink', value: tellSelector(host) };
  } catch {
    return { command: 'addLink', value: tellSelector(editingElement) };
  }
}
