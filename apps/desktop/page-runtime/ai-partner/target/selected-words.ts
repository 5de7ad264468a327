/** When text is selected, a request from the menu over it is about those words alone, or about the elements that they stand in. */
import type { SingleContextMenu } from '#shared/frame/element-selection.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { captureAiTextRange } from '../../core/ai-edits/text-offsets.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { buildElementSelectionDTO, rectOf } from '../../core/selection/selection-description.ts';
import { forgetAskedWords, noteAskedWords } from './asked-words.ts';
import { selectedText } from './selected-text.ts';

/**
 * Fills `context` in one of two ways: with the exact words, if `captureAiTextRange` can describe
 * them within `target`, or else with the elements the selection covers. Both ways note the asked
 * words; a selection that misses `target` or holds no words makes them forgotten.
 */
export function attachAiTextRange(context: SingleContextMenu, target: Element): void {
  // Climbs to the nearest element with an id, but no further than `target`, which counts even
  // without one.
  const hostOf = (node: Node): Element | null => {
    let host: Element | null = elementOf(node);
    while (host && host !== target && !elementIdOf(host)) host = host.parentElement;
    return host;
  };
  const selection = document.getSelection();
  const range = captureAiTextRange(target, selection, hostOf, getOrAssignElementId, stripTransientEditorChrome);
  if (!range) {
    // `true` counts partial overlap too, so the paragraphs in which the selection begins and ends
    // are among the selected ones.
    const isIn = selection?.rangeCount && !selection.isCollapsed && selection.containsNode(target, true);
    const selected = isIn ? selectedText(selection.getRangeAt(0)) : null;
    if (!selected) {
      forgetAskedWords();
      return;
    }
    const { els } = selected;
    noteAskedWords(els, selected.range);
    // A single element is not listed, though its words have been noted.
    if (els.length > 1) context.selectedElements = els.map(buildElementSelectionDTO);
    return;
  }
  noteAskedWords(liveElementsByIds([range.hostId]), selection!.getRangeAt(0));
  context.aiTextRange = range;
  context.selectedText = range.text;
  context.textRect = rectOf(selection!.getRangeAt(0));
}
