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
    const run: Command = (action) => {
      const forAll = multiSelectedElements.length ? commandForAll(name, action.value ?? '') : undefined;
      if (forAll) forAll(action);
      else forOne(action);
    };
    return [name, run] as const;
  });
  return Object.fromEntries(either);
}

function commandForAll(name: string, value: string): Command | undefined {
  const format = FORMATS[name];
  // Without an address, the command asks for it first.
  if (format)
    return name === 'insertLink' && !value.trim() ? undefined : () => format([...multiSelectedElements], value);
  // A menu names the one that it is about.
  return value ? undefined : OBJECTS[name];
}

const OBJECTS: Readonly<Record<string, Command | undefined>> = {
  copyElement: MULTI_COMMANDS.copyMulti,
  cutElement: MULTI_COMMANDS.cutMulti,
  deleteSingleElement: MULTI_COMMANDS.deleteMulti,
};

const FORMATS: Readonly<Record<string, (els: readonly Element[], value: string) => void>> = {
  insertUnorderedList: (els) => applyMultiListToggle(els, 'ul'),
  insertOrderedList: (els) => applyMultiListToggle(els, 'ol'),
  insertChecklist: (els) => applyMultiListToggle(els, 'check'),
  setBlockType: applyMultiBlockType,
  insertLink: applyMultiLink,
};
