// What is selected on the screens that list folders, files and the sections of a page. It is part of the place, so that it
// goes when the person does.
import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { useStore } from '../../core/store.ts';
import { place, setPlace, type TreeSelection } from './place.ts';

/**
 * The same choice as TreeSelection, but each kind names its path by a field of its own; contextOf
 * and treeSelectionOf translate between the two.
 */
export type Selection =
  | { kind: 'none' }
  | { kind: 'folder'; folder: string }
  | { kind: 'file'; file: string }
  | { kind: 'section'; section: string };

export interface SelectionContext {
  selection: Selection;
  setSelection(selection: Selection): void;
  /** Each is null unless such a thing is selected. */
  selectedFolder: string | null;
  selectedFile: string | null;
  selectedSection: string | null;
}

export function SelectionProvider({ children }: { children: ReactNode }): ReactNode {
  const selected = useStore(place, ({ selection }) => selection);
  // setPlace keeps the selection object when it changes other fields, so the context value stays
  // the same and its readers don't render again.
  const value = useMemo(() => contextOf(selected), [selected]);
  return <Selected value={value}>{children}</Selected>;
}

export function useSelection(): SelectionContext {
  return useContext(Selected);
}

/**
 * Without a provider nothing reads as selected, yet setSelection still writes to the shared place.
 */
const Selected = createContext(contextOf({ kind: 'none' }));

function contextOf(selected: TreeSelection): SelectionContext {
  // The second comparison narrows the type: "none" has no path to read.
  const named = (kind: TreeSelection['kind']) =>
    selected.kind === kind && selected.kind !== 'none' ? selected.path : null;
  // At most one of the three is set, since a selection has a single kind.
  const [folder, file, section] = [named('folder'), named('file'), named('section')];
  const selection: Selection =
    folder !== null
      ? { kind: 'folder', folder }
      : file !== null
        ? { kind: 'file', file }
        : section !== null
          ? { kind: 'section', section }
          : { kind: 'none' };
  return {
    selection,
    setSelection: (next) => setPlace({ selection: treeSelectionOf(next) }),
    selectedFolder: folder,
    selectedFile: file,
    selectedSection: section,
  };
}

/**
 * A file selection { kind: 'file', file: 'ws/a.html' } is stored as { kind: 'file', path:
 * 'ws/a.html' }; "none" passes through unchanged.
 */
function treeSelectionOf(selection: Selection): TreeSelection {
  if (selection.kind === 'folder') return { kind: 'folder', path: selection.folder };
  if (selection.kind === 'file') return { kind: 'file', path: selection.file };
  return selection.kind === 'section' ? { kind: 'section', path: selection.section } : selection;
}
