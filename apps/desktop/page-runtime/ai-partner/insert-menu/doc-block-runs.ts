/** Puts in the blocks that the insert menu lists, with the commands that the bars and menus of the shell use. */
import type { DocChip } from '#shared/documents/tool-commands.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { keepTypedAhead } from '../../documents/typed-ahead.ts';
import { typeText } from '../../editing/keys/typed-text.ts';
import { applyToolbarAction, registeredCommands } from '../../editing/toolbar/dispatcher.ts';
import { DOC_BLOCKS } from './doc-blocks.ts';

/** Whether there is a command for it. */
export function hasDocBlock(name: string): boolean {
  const run = DOC_BLOCKS.find(({ id }) => id === name)?.run;
  if (!run) return false;
  known ??= new Set(registeredCommands());
  return !('command' in run) || known.has(run.command);
}

export function runDocBlock(name: string): void {
  const run = DOC_BLOCKS.find(({ id }) => id === name)?.run;
  if (!run) return;
  if ('text' in run) typeText(run.text());
  else if ('ui' in run) {
    postToHost('doc:ui', { open: run.ui });
    keepTypedAhead();
  } else if (run.command === 'docInsertChip')
    applyToolbarAction({ ...run, value: JSON.stringify(personChip()) });
  else applyToolbarAction(run);
}

/** Everything is registered when the frame has started. */
let known: Set<string> | null = null;

function personChip(): DocChip {
  return { kind: 'placeholder', wants: 'person', label: tr('toolDialogs.insertMenu.block.people') };
}
