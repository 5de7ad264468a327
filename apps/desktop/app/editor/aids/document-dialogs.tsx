// The dialogs that a document's menus open, joined to its frame: what is chosen in one goes into the page.
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { readDocPageSetup } from '#shared/documents/page-setup.ts';
import type { DocChip, PageSetupChange } from '#shared/documents/tool-commands.ts';
import { segmentsOf } from '#shared/files/drive-path.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { paneTitle } from '../frame/pane-title.ts';
import type { DocumentDialogName } from '../menus/document-menus.ts';
import { pageState } from '../reports/page-state.ts';
import { useKeyboardReturn } from '../view/keyboard-return.ts';
import { type ChipFolder, FileChipPicker, PlaceDialog, PlaceholderDialog } from './chip-dialogs.tsx';
import { fileKindOf } from './file-kind.ts';
import { PageSetupDialog } from './page-setup-dialog.tsx';
import { BorderDialog, ListStartDialog } from './paragraph-dialogs.tsx';
import { BookmarkDialog, ReferenceDialog } from './reference-dialogs.tsx';
import { WatermarkDialog } from './watermark-dialog.tsx';

/**
 * The page is reached only through these functions: readText gives its present text, from which a
 * dialog fills itself, and act sends back the choice as a command with a text value. Structured
 * choices travel in that value as JSON. Keep readFolders the same function between renders, since
 * a new one starts another reading while the file picker is open.
 */
export interface DocumentDialogProps {
  name: DocumentDialogName;
  filePath: string;
  /** The page as it is now. */
  readText(): string;
  /** The workspace's folders with what lies in them. */
  readFolders(): Promise<readonly ChipFolder[]>;
  /** Runs a command in the page, where the caret was. */
  act(command: CommandName, value: string): void;
  onClose(): void;
}

export function DocumentDialog(props: DocumentDialogProps): ReactNode {
  const { name, filePath, readText, readFolders, act, onClose } = props;
  const { t } = useTranslation();
  // Null means that no reading has succeeded yet, which differs from an empty list of folders.
  const [folders, setFolders] = useState<readonly ChipFolder[] | null>(null);
  const [isUnread, setUnread] = useState(false);
  useKeyboardReturn();
  // Serves both the first reading and the picker's retry. The failure mark is cleared first, so
  // the retry goes away while a new reading is under way.
  const read = useCallback(() => {
    setUnread(false);
    // A failure only sets the mark; folders that an earlier reading brought stay as they are.
    void readFolders().then(setFolders, () => setUnread(true));
  }, [readFolders]);
  // Only the file picker needs the folders, so the other dialogs open without reading the
  // workspace.
  useEffect(() => {
    if (name === 'fileChip') read();
  }, [name, read]);
  // Each choice leaves through here, so the dialogs needn't close themselves after a pick. The
  // close is asked for before the command goes out.
  const run = (command: CommandName, value: string) => {
    onClose();
    act(command, value);
  };
  const insert = (chip: DocChip) => run('docInsertChip', JSON.stringify(chip));
  const dialog = { t, onClose };

  switch (name) {
    case 'pageSetup': {
      // Without a page setup to read from the text there is nothing to fill the dialog with, and
      // nothing is shown.
      const setup = readDocPageSetup(readText());
      const apply = (change: PageSetupChange) => run('docPageSetup', JSON.stringify(change));
      return setup && <PageSetupDialog {...dialog} setup={setup} onApply={apply} />;
    }
    case 'bookmark':
      return <BookmarkDialog {...dialog} onPick={(label) => run('insertBookmark', label)} />;
    case 'reference': {
      // The same text gives both the places to refer to and whether the document has pages, so the
      // two can't disagree.
      const text = readText();
      return (
        <ReferenceDialog
          {...dialog}
          text={text}
          isPaged={readDocPageSetup(text)?.mode === 'paged'}
          onPick={(choice) => run('insertReference', JSON.stringify(choice))}
        />
      );
    }
    case 'watermark':
      return <WatermarkDialog {...dialog} onApply={(text) => run('docWatermark', text)} />;
    case 'paragraphBorder':
      return (
        <BorderDialog
          {...dialog}
          now={pageState.get().formatting?.paragraph?.border}
          onApply={(border) => run('docBorder', JSON.stringify(border))}
        />
      );
    case 'listStart':
      return <ListStartDialog {...dialog} onApply={(number) => run('docRestartNumbering', String(number))} />;
    case 'placeChip':
      return <PlaceDialog {...dialog} onPick={(label) => insert({ kind: 'place', label })} />;
    case 'placeholderChip':
      return (
        <PlaceholderDialog
          {...dialog}
          onPick={(wants, label) => insert({ kind: 'placeholder', label, wants })}
        />
      );
    case 'fileChip':
      return (
        <FileChipPicker
          {...dialog}
          filePath={filePath}
          folders={folders}
          again={isUnread ? read : null}
          onPick={({ path, name: fileName }) => {
            // A page is labelled with the last part of its pane title, any other file with its
            // plain file name.
            const label = fileKindOf(path) === 'page' ? paneTitle(path, t).leaf : fileName;
            insert({ kind: 'file', label, href: addressFrom(filePath, path) });
          }}
        />
      );
  }
}

/** The address by which a page names another file of its workspace; it holds wherever the two are served. */
export function addressFrom(pagePath: string, path: string): string {
  // A relative address starts from the folder of the page, so the page's own name is left off.
  const folder = segmentsOf(pagePath).slice(0, -1);
  const target = segmentsOf(path);
  let shared = 0;
  // Counts the leading folders that both have in common. If the target runs out first, its missing
  // segment is undefined and ends the loop.
  while (shared < folder.length && folder[shared] === target[shared]) shared++;
  // Each folder of the page that isn't shared costs one '..'. From 'w/a/sub/x.html' to 'w/a/img/b
  // c.png' two are shared, one is left to climb, and the result is '../img/b%20c.png'. The
  // segments are encoded one by one, so the slashes between them stay while a '#' or '?' in a name
  // can't cut the address short.
  return [...folder.slice(shared).map(() => '..'), ...target.slice(shared).map(encodeURIComponent)].join('/');
}
