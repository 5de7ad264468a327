/** Equations that the shell's equation sheet sends: new ones go to the caret, others get their new source. */
import { deckShellOn } from '../../core/frame/frame-state.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { elementAt } from '../blocks/chosen-blocks.ts';
import { equationNode, writeFormula } from '../clipboard/live-equation.ts';
import { placePasted } from '../clipboard/place-pasted.ts';
import { runDocumentTool } from '../paragraphs/document-editor.ts';
import { editingElement } from '../session/editing-state.ts';
import { restoreSelection } from '../session/selection-memory.ts';
import { insertBlock } from '../tables/page-block.ts';
import type { ToolbarCommands } from './dispatcher.ts';
import { queryFormattingState } from './formatting-report.ts';

export const EQUATION_COMMANDS: ToolbarCommands = {
  insertEquation({ value = '' }) {
    // Both commands carry JSON in `value`. Text that does not parse throws, and applyToolbarAction
    // turns that into a warning.
    const { tex, display } = JSON.parse(value) as { tex?: string; display?: string };
    if (!tex?.trim() || blockedByReadOnly()) return;
    const host = editingElement;
    // On a slide it stands in a box of text, and has the look of its words.
    const isBoxed = !host && deckShellOn;
    // Anything but 'inline' makes a block of its own, except in a slide's box, where the equation
    // is always inline.
    const isInline = display === 'inline' || isBoxed;
    const equation = equationNode(document, tex.trim(), !isInline);
    if (host) {
      // The selection may have left the text while the sheet was open. One that is still inside is
      // kept as it is.
      if (!host.contains(getSelection()?.anchorNode ?? null)) restoreSelection();
      const content = document.createDocumentFragment();
      content.append(equation);
      placePasted(content, host, true);
    } else {
      // Without an open text there are three results: on a slide a div around a paragraph around
      // the equation, elsewhere a paragraph around an inline equation, or the bare equation as a
      // block. The outermost element is the one inserted and selected.
      const block = isInline ? around('p', equation) : equation;
      const placed = isBoxed ? around('div', block) : block;
      insertBlock(placed, 'insertEquation');
      selectElementForEdit(placed);
    }
    queryFormattingState();
  },
  editEquation({ value = '' }) {
    const { selector = '', tex } = JSON.parse(value) as { selector?: string; tex?: string };
    // The selector may name something inside the equation, so the search goes upwards from there.
    const equation = elementAt(selector)?.closest<HTMLElement>('[data-lx-equation]');
    if (!equation || !tex?.trim()) return;
    runDocumentTool((host) => {
      const before = equation.outerHTML;
      writeFormula(equation, tex.trim());
      // The formula is rewritten in place, so the old markup is kept for the comparison and for
      // undo. Sending the same source again leaves no empty step.
      if (equation.outerHTML !== before) host.commit([{ el: equation, before }], 'Edit equation');
    });
  },
};

function around(tag: string, content: HTMLElement): HTMLElement {
  const el = document.createElement(tag);
  el.append(content);
  return el;
}
