// The dialogs behind the chips of a document: a file of the workspace, a place, or a spot that somebody fills in later.

import { type ReactNode, useMemo, useState } from 'react';
import type { PlaceholderKind } from '#shared/documents/tool-commands.ts';
import { isFolderHome, leafOf, parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { searchedName } from '#shared/text/searched-name.ts';
import { QuietDialog, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { Unread } from '../../core/kit/notices/unread.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { NameDialog } from './name-dialog.tsx';
import './document-dialogs.css';

/** A file of the workspace, with its drive path. */
export type ChipFile = TreeNode & { path: string };

/**
 * `path` is where the tree hangs: nodes that carry no path of their own get theirs built from it.
 */
export interface ChipFolder {
  path: string;
  tree: readonly TreeNode[];
}

interface ChipDialogProps {
  t: Translate;
  onClose(): void;
}

export interface FileChipPickerProps extends ChipDialogProps {
  /** The open document. */
  filePath: string;
  /** Null while they are being read. */
  folders: readonly ChipFolder[] | null;
  /** Reads them again, where they couldn't be read. */
  again: (() => void) | null;
  onPick(file: ChipFile): void;
}

/**
 * The most rows drawn at once. It cuts the matches, not the files searched, so typing more brings
 * up the rest.
 */
const MOST_FILES = 60;
const MOST_LETTERS = 160;

/**
 * Lists the files to link to, narrowed by what is typed. Files that were read are shown even if
 * `again` is set. With no row to show, `again` comes first and offers another try, then null
 * `folders` shows the spinner, and only after that does it say that there is nothing.
 */
export function FileChipPicker(props: FileChipPickerProps): ReactNode {
  const { t, filePath, folders, again, onClose, onPick } = props;
  const [query, setQuery] = useState('');
  // Walks all the trees, so it is kept between renders; a letter typed only filters the result
  // anew.
  const files = useMemo(() => chipFiles(folders ?? [], filePath), [folders, filePath]);
  const wanted = searchedName(query);
  // Name and query go through the same `searchedName`, so they are compared in one form. The name
  // is the one shown in the row, so a folder's main page is found by its folder.
  const shown = files.filter((file) => searchedName(nameOf(file)).includes(wanted)).slice(0, MOST_FILES);
  return (
    <QuietDialog
      title={t('chips.fileTitle')}
      subtitle={t('chips.fileLede')}
      onClose={onClose}
      testId="file-chip"
    >
      <input
        className={quietInputClass}
        data-autofocus=""
        placeholder={t('chips.fileSearch')}
        aria-label={t('chips.fileSearch')}
        value={query}
        onChange={(event) => setQuery(event.target.value)}
      />
      {shown.length ? (
        <ul className="dd-rows">
          {shown.map((file) => (
            <ChipRow
              key={file.path}
              label={nameOf(file)}
              hint={segmentsOf(parentOf(file.path)).slice(1).join(' › ')}
              onClick={() => onPick(file)}
            />
          ))}
        </ul>
      ) : again ? (
        <Unread failure={t('common.filesUnread')} again={again} />
      ) : (
        <p className="dd-none">
          {folders ? (
            t('chips.fileNone')
          ) : (
            <span className="ds-spinner" role="status" aria-label={t('common.loading')} />
          )}
        </p>
      )}
    </QuietDialog>
  );
}

/**
 * Any place can be named: `onPick` gets a name, not a file, and `NameDialog` is told the longest
 * one allowed.
 */
export function PlaceDialog({
  t,
  onClose,
  onPick,
}: ChipDialogProps & { onPick(name: string): void }): ReactNode {
  return (
    <NameDialog
      title={t('chips.placeTitle')}
      subtitle={t('chips.placeLede')}
      label={t('chips.placeName')}
      take={t('chips.insert')}
      longest={MOST_LETTERS}
      testId="place-chip"
      onClose={onClose}
      onPick={onPick}
    />
  );
}

/**
 * The rows stand in this order. Each kind is also the end of a key, as in "chips.ph.date", so a
 * new one needs its text as well.
 */
const PLACEHOLDERS: readonly PlaceholderKind[] = ['date', 'person', 'file', 'place'];

/**
 * Picks the kind of an open spot. There is no input to type in, so the first row is the one marked
 * for the keyboard.
 */
export function PlaceholderDialog(
  props: ChipDialogProps & { onPick(kind: PlaceholderKind, label: string): void },
): ReactNode {
  const { t, onClose, onPick } = props;
  return (
    <QuietDialog
      title={t('chips.placeholderTitle')}
      subtitle={t('chips.placeholderLede')}
      onClose={onClose}
      testId="placeholder-chip"
    >
      <ul className="dd-rows">
        {PLACEHOLDERS.map((kind, index) => {
          const label = t(`chips.ph.${kind}`);
          // The label goes along with the kind, in the language the dialog was shown in.
          return <ChipRow key={kind} label={label} isFirst={index === 0} onClick={() => onPick(kind, label)} />;
        })}
      </ul>
    </QuietDialog>
  );
}

/** One thing to choose, with what tells it from others. */
export function ChipRow(props: {
  /**
   * Its first character, as a capital, is the row's face. `Array.from` splits by code point, so an
   * emoji at the start isn't cut in half; an empty label leaves the face empty.
   */
  label: string;
  hint?: string;
  /**
   * Set it on one row at most, and only in a dialog without a marked input: `FileChipPicker`
   * leaves it out because its search field has the mark.
   */
  isFirst?: boolean;
  onClick(): void;
}): ReactNode {
  const { label, hint, isFirst, onClick } = props;
  return (
    <li>
      <button type="button" className="dd-row" data-autofocus={isFirst ? '' : undefined} onClick={onClick}>
        <span className="dd-face" aria-hidden="true">
          {(Array.from(label)[0] ?? '').toUpperCase()}
        </span>
        <span className="dd-words">
          <span>{label}</span>
          {hint && <small>{hint}</small>}
        </span>
      </button>
    </li>
  );
}

/** A folder's main page is known by its folder's name. */
function nameOf({ name, path }: ChipFile): string {
  // Such a page lying in "team/Plans" is listed as "Plans", since its own name would not tell it
  // from other main pages.
  return isFolderHome(path) ? leafOf(parentOf(path)) : name;
}

/** The files of the open document's workspace, without itself and what lies hidden. */
export function chipFiles(folders: readonly ChipFolder[], filePath: string): ChipFile[] {
  // The first segment of a drive path names the workspace; files under another one are dropped
  // below.
  const workspace = segmentsOf(filePath)[0];
  // Goes down through the folders and returns one flat list in the order of the tree. Folders
  // themselves are not in it, and one without `children` adds nothing.
  const filesIn = (nodes: readonly TreeNode[], parent: string): ChipFile[] =>
    nodes.flatMap((node) => {
      // A node's own path wins. Otherwise it is built from the parent's: "a.txt" in "team/notes"
      // becomes "team/notes/a.txt". The same path is handed down to the children.
      const path = node.path ?? `${parent}/${node.name}`;
      return node.type === 'folder' ? filesIn(node.children ?? [], path) : [{ ...node, path }];
    });
  return folders
    .flatMap(({ tree, path }) => filesIn(tree, path))
    .filter(({ path }) => {
      // A dot at the start of any later segment hides the file, so "team/.old/a.txt" is out
      // although its own name has none. The workspace's segment isn't tested for a dot.
      const [first, ...rest] = segmentsOf(path);
      return path !== filePath && first === workspace && !rest.some((segment) => segment.startsWith('.'));
    });
}
