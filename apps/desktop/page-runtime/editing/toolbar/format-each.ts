/** What the bars offer for one element is, while several are selected, for each of them: one undo step. */
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { reportCommonFormatting } from '../../core/multi-selection/common-formatting.ts';
import { positionMultiHighlights } from '../../core/multi-selection/multi-highlights.ts';
import { keepMultiSelected, multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { setSelectedElement } from '../../core/selection/selected-element.ts';
import { isInlineFormat, selectionAllHas } from '../blocks/inline-format.ts';
import { editingElement, setSavedRange } from '../session/editing-state.ts';
import { changesAsOneStep, stopTextEditing } from '../session/text-session.ts';

const WORDS =
  'bold italic underline strikethrough superscript subscript docChangeCase foreColor backColor fontName fontSize removeFormat';
const BLOCKS = 'justifyLeft justifyCenter justifyRight justifyFull';
const LOOK = 'fillColor borderColor borderWidth borderRadius';
const forWords = new Set(`${WORDS} ${BLOCKS}`.split(' '));
const forLook = new Set(LOOK.split(' '));

/** While it runs, the elements are selected one after the other, which the shell needn't hear. */
export let isFormattingEach = false;

/** Answers whether the command was for several elements. `run` carries it out for the one that is selected then. */
export function formatEach(action: ToolbarAction, run: (action: ToolbarAction) => void): boolean {
  const { command, target } = action;
  const isForWords = forWords.has(command);
  const several = multiSelectedElements;
  if (several.length < 2 || target || isFormattingEach) return false;
  // A preview is shown in the text at the caret, and that is none of them.
  if (command === 'previewFont') return true;
  if (!isForWords && !forLook.has(command)) return false;
  const there = several.filter((el) => el.isConnected && (!isForWords || /\S/.test(el.textContent)));
  // What is open may be a text elsewhere.
  if (!there.every((el) => editingElement?.contains(el))) stopTextEditing();
  const selection = getSelection();
  const caret = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : null;
  isFormattingEach = true;
  keepMultiSelected([]);
  try {
    changesAsOneStep(`${command} (multi)`, () => {
      for (const el of lacking(command, there)) {
        setSelectedElement(el);
        if (isForWords) selection?.selectAllChildren(el);
        else selection?.removeAllRanges();
        run(action);
      }
    });
  } finally {
    isFormattingEach = false;
    setSelectedElement(null);
    keepMultiSelected(several);
  }
  selection?.removeAllRanges();
  if (caret?.startContainer.isConnected && editingElement?.contains(caret.startContainer))
    selection?.addRange(caret);
  setSavedRange(null);
  positionMultiHighlights();
  reportCommonFormatting();
  return true;
}

/** Formats that switch are given to those without it, and taken only when all have it. */
function lacking(command: string, els: readonly Element[]): readonly Element[] {
  if (!isInlineFormat(command)) return els;
  const without = els.filter((el) => {
    const words = document.createRange();
    words.selectNodeContents(el);
    return selectionAllHas(words, command, el) === false;
  });
  return without.length ? without : els;
}
