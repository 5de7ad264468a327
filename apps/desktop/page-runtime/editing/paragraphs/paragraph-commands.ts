/** The commands of the document bar and the menus for paragraphs: first line, border, numbers, and the case of words. */
import { DOC_LINE_SPACING_CSS } from '#shared/documents/line-spacing.ts';
import type { BorderSpec, ParagraphSpacing } from '#shared/documents/tool-commands.ts';
import { writeStyle } from '#shared/page/dom/written-style.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { blocksForTargetedCommand } from '../blocks/selected-blocks.ts';
import { editingElement } from '../session/editing-state.ts';
import { caretContextFor } from '../session/text-hosts.ts';
import type { ToolbarCommands } from '../toolbar/dispatcher.ts';
import { changeCase } from '../words/change-case.ts';
import { runDocumentTool } from './document-editor.ts';
import { applyFirstLineIndent, eachBlock } from './first-line.ts';
import { continueNumbering, restartNumbering } from './numbering.ts';
import { applyBorder } from './paragraph-border.ts';

export const PARAGRAPH_COMMANDS: ToolbarCommands = {
  setFirstLineIndent(action) {
    const blocks = () => blocksForTargetedCommand(action, getSelection()?.isCollapsed === false);
    runDocumentTool((host) =>
      eachBlock({ ...host, blocks }, 'First-line indent', (block) =>
        applyFirstLineIndent(block, action.value ?? ''),
      ),
    );
  },
  docBorder({ value = '{}' }) {
    const spec = JSON.parse(value) as BorderSpec;
    runDocumentTool((host) => eachBlock(host, 'Paragraph border', (block) => applyBorder(block, spec)));
  },
  docSpacing({ value = '{}' }) {
    const { line, beforePt, afterPt } = JSON.parse(value) as ParagraphSpacing;
    runDocumentTool((host) =>
      eachBlock(host, 'Spacing', (block) => {
        if (line != null) writeStyle(block, 'lineHeight', DOC_LINE_SPACING_CSS[String(line)] ?? String(line));
        if (beforePt !== undefined) writeStyle(block, 'marginTop', `${beforePt}pt`);
        if (afterPt !== undefined) writeStyle(block, 'marginBottom', `${afterPt}pt`);
      }),
    );
  },
  docRestartNumbering({ value }) {
    runDocumentTool((host) => restartNumbering(host, Number.parseInt(value ?? '', 10) || 1));
  },
  docContinueNumbering() {
    runDocumentTool(continueNumbering);
  },
  docChangeCase({ value = '' }) {
    const leave = chooseWordsOfSelected();
    runDocumentTool((host) => changeCase(host, value));
    leave();
  },
};

/** A box that is selected, and not written in, is meant with all its words, as for bold. None of them stay chosen. */
function chooseWordsOfSelected(): () => void {
  const selection = getSelection();
  const chosen = selection?.isCollapsed === false ? selection.getRangeAt(0).commonAncestorContainer : null;
  if (editingElement || !selectedElement || selectedElement.contains(chosen)) return () => {};
  selection?.selectAllChildren(selectedElement);
  return () => selection?.removeAllRanges();
}

/** What a context menu offers for the text that was clicked. */
export function textMenuFor(target: Element): { groups: string[] } | undefined {
  const block = target.closest('p, h1, h2, h3, h4, h5, h6, blockquote');
  const host = block && caretContextFor(block)?.container;
  return host && host !== block ? { groups: ['spacing'] } : undefined;
}
