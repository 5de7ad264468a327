// Asks where something that a chat has made is to be kept, and moves it there.
import { type ReactNode, useState } from 'react';
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { chatApi } from '../../chat/client/chat-api.ts';
import { chat, putArtifact } from '../../chat/store/chat-store.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { reasonFor } from '../../core/service/network-error.ts';
import { useStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { copyDestinationTree } from '../../drive/files/move/destinations.ts';
import { withoutPageFolders } from '../../drive/model/page-folder.ts';
import { folderTree, loadFolderTree, refreshTreeForPath } from '../files/tree/folder-tree.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';

const ChatSaveDialog = lazyNamed(
  () => import('../../drive/files/new-folder/chat-save-dialog.tsx'),
  'ChatSaveDialog',
);

const log = createLogger('chat');

/** `node` is the dialog, while it is open. */
export function useSaveDoor(): {
  open(artifact: ChatArtifact, then?: (saved: ChatArtifact) => void): void;
  node: ReactNode;
} {
  // The artifact and its follow-up are kept together, so one can't outlive the other. Null means
  // that the dialog is closed.
  const [asked, setAsked] = useState<{ artifact: ChatArtifact; then?: (saved: ChatArtifact) => void } | null>(
    null,
  );
  const workspace = useStore(activeWorkspace);
  const name = useShownWorkspaceName(workspace?.name ?? '');
  const folders = useStore(folderTree, (tree) => tree.folders);
  return {
    open(artifact, then) {
      // Folders of another workspace, or none yet, are loaded anew. The dialog doesn't wait for
      // them: `folders` comes from the store, so the tree fills in when they arrive.
      if (folderTree.get().driveFoldersLoadedWs !== workspace?.id) void loadFolderTree();
      setAsked({ artifact, then });
    },
    node: asked && workspace && (
      <ChatSaveDialog
        root={workspace.slug}
        rootLabel={name}
        tree={copyDestinationTree(withoutPageFolders(folders))}
        asksScope={workspace.kind === 'STANDARD'}
        onClose={() => setAsked(null)}
        onSave={async (folder: string) => {
          // The dialog closes before the saving begins. `asked` is still the value of this render,
          // so the artifact and its follow-up remain at hand below.
          setAsked(null);
          const saved = await save(asked.artifact, folder);
          // After a failure there is nothing to publish or share, so the follow-up is left out.
          if (saved) asked.then?.(saved);
        }}
      />
    ),
  };
}

async function save(artifact: ChatArtifact, folder: string): Promise<ChatArtifact | null> {
  // Read before the first wait: the saved artifact must go back into the conversation it came
  // from, even if the person opens another one meanwhile.
  const { currentId } = chat.get();
  try {
    const { artifact: saved } = await chatApi.saveArtifact(artifact.id, folder);
    putArtifact(currentId, saved);
    // The chat's folder goes with the chat: a page takes along what it shows from there.
    await (await import('../files/page-companions.ts')).takeCompanions(artifact.path, saved.path);
    void refreshTreeForPath(saved.path);
    // The ending of a page is left out of the message: 'Plan.html' is shown as 'Plan'. Other
    // endings stay.
    showToast(t('chat.art.saved', { name: saved.name.replace(/\.html?$/i, '') }), {
      kind: 'success',
      action: {
        label: t('genStream.open'),
        onClick: () => void handleOpenFilePath(saved.openPath ?? saved.path, { explicit: true }),
      },
    });
    // Returned only after the companions have been dealt with, so a follow-up such as publishing
    // doesn't start ahead of the pictures.
    return saved;
  } catch (error) {
    log.warn('not saved', String(error).slice(0, 120));
    // The person gets the reason found for the error, with the general sentence handed over as the
    // fallback. The error ends here; the caller learns of it through null.
    showToast(reasonFor(error, t('chat.art.saveFailed')), { kind: 'error', code: 'chat_save' });
    return null;
  }
}
