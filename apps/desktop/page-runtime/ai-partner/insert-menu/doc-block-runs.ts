/** Puts in the blocks that the insert menu lists, with the commands that the bars and menus of the shell use. */

import type { DocChip } from '#shared/documents/tool-commands.ts';
import { drawLabelHost } from '../../canvas/drawing/asking.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { isPaged } from '../../documents/cover/band.ts';
import { openWithKeys } from '../../documents/typed-ahead.ts';
import { equationNode } from '../../editing/clipboard/live-equation.ts';
import { typeText } from '../../editing/keys/typed-text.ts';
import { untilUsed } from '../../editing/session/until-used.ts';
import {
  applyToolbarAction,
  registeredCommands,
  registerToolbarCommands,
} from '../../editing/toolbar/dispatcher.ts';
import { EQUATION_COMMANDS } from '../../editing/toolbar/equation-commands.ts';
import { DOC_BLOCKS } from './doc-blocks.ts';

/** Whether there is a command for it, and the pages that it is for. */
export function hasDocBlock(name: string): boolean {
  const block = DOC_BLOCKS.find(({ id }) => id === name);
  if (!block || (block.on?.every((page) => page === 'paged') && !isPaged())) return false;
  known ??= new Set(registeredCommands());
  return !('act' in block.run) || known.has(block.run.act);
}

export function runDocBlock(name: string): void {
  const run = DOC_BLOCKS.find(({ id }) => id === name)?.run;
  if (!run) return;
  const label = drawLabelHost();
  if ('act' in run) {
    const { act: command, ...value } = run;
    applyToolbarAction({ command, ...value });
  } else if ('ui' in run) {
    if (label && run.ui === 'inlineEquation') takeEquationFor(label);
    openWithKeys({ open: run.ui });
  } else if (run.puts === 'today') typeText(today());
  else if (label) typeToReplace(personWord());
  else applyToolbarAction({ command: 'docInsertChip', value: JSON.stringify(personChip()) });
}

/** Everything is registered when the frame has started. */
let known: Set<string> | null = null;

/** In the language of the page. */
function today(): string {
  const { lang } = document.documentElement;
  const written = (locale?: string) => new Date().toLocaleDateString(locale, { dateStyle: 'long' });
  try {
    return written(lang || undefined);
  } catch {
    // A page can name a language that there isn't.
    return written();
  }
}

const personWord = () => tr('toolDialogs.insertMenu.block.people');

function personChip(): DocChip {
  return { kind: 'placeholder', wants: 'person', label: personWord() };
}

/** A shape holds words and no chips: what is typed next takes the place of this one. */
function typeToReplace(word: string): void {
  document.execCommand('insertText', false, word);
  const selection = getSelection();
  const { anchorNode: text, anchorOffset: end = 0 } = selection ?? {};
  if (text instanceof Text && end >= word.length)
    selection!.setBaseAndExtent(text, end - word.length, text, end);
}

/** The next equation that the shell sends goes into the shape, where the caret is now. */
function takeEquationFor(label: HTMLElement): void {
  const caret = getSelection()?.getRangeAt(0).cloneRange();
  let isDue = true;
  registerToolbarCommands({
    insertEquation(action) {
      const { tex = '' } = JSON.parse(action.value ?? '{}') as { tex?: string };
      if (!isDue || !caret || !label.isConnected || !label.contains(caret.startContainer) || !tex.trim()) {
        EQUATION_COMMANDS.insertEquation!(action);
        return;
      }
      isDue = false;
      const equation = equationNode(document, tex.trim(), false);
      caret.insertNode(equation);
      keepInLine(label);
      label.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText' }));
      const goOn = () => {
        if (!equation.isConnected) return;
        writeAt(label);
        caret.setStartAfter(equation);
        getSelection()?.collapse(caret.startContainer, caret.startOffset);
      };
      goOn();
      // The keyboard is still on its way back from the shell.
      const waiting = untilUsed();
      requestAnimationFrame(() =>
        requestAnimationFrame(() => {
          if (!waiting.signal.aborted) goOn();
          waiting.abort();
        }),
      );
    },
  });
}

/** A label centres each of its parts by itself: words and an equation are one part. */
function keepInLine(label: HTMLElement): void {
  if (label.childNodes.length < 2) return;
  const line = document.createElement('span');
  line.append(...label.childNodes);
  label.append(line);
}
