/** The commands of the shell that act on several selected elements. */
import type { CommandName, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { blockedByReadOnly } from '../locks/read-only.ts';
import { copyMultiElements, cutMultiElements, deleteMultiElements } from './multi-copy.ts';
import { applyMultiBlockType, applyMultiLink, applyMultiListToggle } from './multi-format.ts';
import { multiSelectedElements } from './selected-elements.ts';

type Command = (action: ToolbarAction) => void;

/** What the menu over several elements sends. */
export const MULTI_COMMANDS: Readonly<Partial<Record<CommandName, Command>>> = {
  copyMulti: () => copyMultiElements(multiSelectedElements),
  cutMulti: () => {
    if (blockedByReadOnly()) return;
    copyMultiElements(multiSelectedElements);
    cutMultiElements('cut-group');
  },
  deleteMulti: () => deleteMultiElements(),
};

/**
 * Commands that the bars send for one text and for several elements alike. While several are selected the command is for
 * them, else the given one runs.
 */
export function forSeveral(commands: Readonly<Partial<Record<CommandName, Command>>>): Record<string, Command> {
  const either = Object.entries(commands).map(([name, forOne]) => {
    const forAll = FORMATS[name];
    const run: Command = (action) => {
      if (forAll && multiSelectedElements.length) forAll([...multiSelectedElements], action.value ?? '');
      else forOne(action);
    };
    return [name, run] as const;
  });
  return Object.fromEntries(either);
}

const FORMATS: Readonly<Record<string, (els: readonly Element[], value: string) => void>> = {
  insertUnorderedList: (els) => applyMultiListToggle(els, 'ul'),
  insertOrderedList: (els) => applyMultiListToggle(els, 'ol'),
  insertChecklist: (els) => applyMultiListToggle(els, 'check'),
  setBlockType: applyMultiBlockType,
  insertLink: applyMultiLink,
};
