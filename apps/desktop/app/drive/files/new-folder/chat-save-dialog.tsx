// Picks the folder that a result of a chat is saved in. A folder that the person names on the way is made when they
// confirm.
import { type ReactNode, useState } from 'react';
import { tidyPath } from '#shared/files/drive-path.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { SAVE_FOLDERS_KEY } from '../../../core/session/kept-of-person.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { DestinationNode, DestinationPlace } from '../move/destinations.ts';
import { MoveSheet } from '../move/move-sheet.tsx';
import { type PendingFolder, withPending } from './place-name.ts';
import { type AccessScope, DEFAULT_NEW_SCOPE, ScopeRows } from './scope-rows.tsx';

export interface ChatSaveDialogProps {
  /** The workspace's slug, or another folder that the choice begins at. */
  root: string;
  rootLabel: string;
  tree: readonly DestinationNode[];
  /** A new folder at the root may be open to the workspace. */
  asksScope?: boolean;
  onClose(): void;
  /**
   * A scope comes along only when `asksScope` is set and the folder didn't have to be made; a
   * folder made here got its scope at the making.
   */
  onSave(folderPath: string, scope?: AccessScope): void;
}

const log = createLogger('chat-save');

/**
 * Naming a folder only puts a pending entry into the tree. Confirming that entry makes the folder
 * first and then hands its path to onSave; confirming another place leaves the pending one unmade.
 */
export function ChatSaveDialog(props: ChatSaveDialogProps): ReactNode {
  const { root, rootLabel, tree, asksScope = false, onClose, onSave } = props;
  const { t } = useTranslation();
  // Holds one folder at a time: naming a second replaces the first.
  const [pending, setPending] = useState<PendingFolder | null>(null);
  const [scope, setScope] = useState(DEFAULT_NEW_SCOPE);
  const [isBusy, setBusy] = useState(false);

  const saveIn = async (place: DestinationPlace): Promise<void> => {
    if (isBusy) return;
    // An existing place needs no making, so it is remembered and handed on at once. A null place
    // stands for the root.
    if (!pending || place !== pending.path) {
      const folder = place ?? root;
      rememberSaveFolder(root, folder);
      return onSave(folder, asksScope ? scope : undefined);
    }
    setBusy(true);
    try {
      // The scope is sent only for a folder directly at the root; a deeper one is made without
      // options.
      const folder = await make(pending, pending.parent === root ? { accessScope: scope } : undefined);
      setPending(null);
      rememberSaveFolder(root, folder);
      onSave(folder);
    } catch (error) {
      // When the making fails, the pending folder stays and the dialog isn't closed, so the person
      // can confirm again.
      log.warn('[chat-save] new folder failed', String(error).slice(0, 120));
      showToast(t('folderPicker.newFolderFailed'), { kind: 'error' });
    } finally {
      setBusy(false);
    }
  };

  return (
    <MoveSheet
      title={t('chatSave.title')}
      testId="chat-save"
      tree={withPending(tree, root, pending)}
      rootLabel={rootLabel}
      value={lastSaveFolder(root)}
      confirmVerb={t('chatSave.save')}
      onMakeFolder={async (parent, name) => {
        // With root "ws", a null parent and the name "Plans", the path is "ws/Plans" and the
        // parent "ws". Nothing is created yet.
        const folder = { path: `${parent ?? root}/${name}`, name, parent: parent ?? root };
        setPending(folder);
        return { ...folder, pending: true };
      }}
      onPick={(place) => void saveIn(place)}
      onCancel={onClose}
    >
      {asksScope && pending?.parent === root && (
        <div className="mv-fields">
          <ScopeRows value={scope} onChange={setScope} workspaceName={rootLabel} />
        </div>
      )}
    </MoveSheet>
  );
}

async function make(folder: PendingFolder, options?: { accessScope: AccessScope }): Promise<string> {
  const answer = await window.veskarune.createFolder(folder.parent, folder.name, options);
  // An answer without a path counts as a failure even when it reports success, since there would
  // be nowhere to save.
  if (!answer.success || !answer.folderPath) throw new Error(answer.error || 'no folderPath');
  // "ws/Plans/" becomes "ws/Plans", the form without a closing slash that the pending paths have
  // too.
  return answer.folderPath.replace(/\/+$/, '');
}

/** Where the person saved last below this root; null for the root itself. */
export function lastSaveFolder(root: string): DestinationPlace {
  const folder = savedFolders()[root];
  // The root is given as null because that is how the picker names it.
  return folder && folder !== root ? folder : null;
}

export function rememberSaveFolder(root: string, folder: string): void {
  try {
    // Keeps one folder per root and leaves the entries of other roots as they were. Writing can
    // throw, for instance when storage is full, and that must not stop the save.
    localStorage.setItem(SAVE_FOLDERS_KEY, JSON.stringify({ ...savedFolders(), [root]: tidyPath(folder) }));
  } catch {
    // The next dialog begins at the root.
  }
}

function savedFolders(): Record<string, string> {
  try {
    // A missing entry reads as an empty record, and text that can't be parsed ends up as one
    // through the catch.
    return JSON.parse(localStorage.getItem(SAVE_FOLDERS_KEY) ?? '{}');
  } catch {
    return {};
  }
}
