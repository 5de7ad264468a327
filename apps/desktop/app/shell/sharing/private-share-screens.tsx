// The sheets by which a page leaves this computer: sealed for people, or as a plain copy for a workspace.
import type { ReactNode } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import { localWorkspaceBridge } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { wordList } from '../../core/words/lists.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { useReturnToWriting } from '../../editor/view/keyboard-return.ts';
import { CopyToWorkspace } from '../../private-share/sheet/copy-to-workspace.tsx';
import { readPrivateSharing } from '../../private-share/sheet/open-sheet.ts';
import { PrivateShareHost } from '../../private-share/sheet/share-sheet.tsx';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { useCloudWorkspaces } from './cloud-workspaces.ts';
import { privateShareBridge } from './private-sharing.ts';

/**
 * Shows the private sheet for one page or folder, named by its key. Without a bridge it draws
 * nothing, which is the case outside the workspace on this computer.
 */
export function PrivateShareScreen({ about: key, onClose }: OverlayProps<string>): ReactNode {
  useReturnToWriting();
  // Null while nobody is signed in; the sheet then has onSignIn to offer a way there.
  const myEmail = useStore(session, ({ user }) => user?.email ?? null);
  const sharing = privateShareBridge();
  return (
    sharing && (
      <PrivateShareHost
        itemKey={key}
        name={titleOf(key)}
        sharing={sharing}
        myEmail={myEmail}
        readState={readPrivateSharing}
        onSignIn={() => {
          // The sheet closes before the workspace is left. No workspace has been chosen at this
          // point, so exit gets null, unlike after a copy.
          onClose();
          void localWorkspaceBridge()?.exit(null);
        }}
        onClose={onClose}
      />
    )
  );
}

/**
 * Offers the cloud workspaces and copies the page into the chosen one. The copy starts only when
 * the last words are saved; otherwise the sheet gets the error "unsaved" and nothing is copied.
 */
export function CopyToWorkspaceScreen({ about: key, onClose }: OverlayProps<string>): ReactNode {
  useReturnToWriting();
  const { t, locale } = useTranslation();
  // Only the name is changed for showing. Slug and id stay as they were, because the copy and the
  // way there go by them.
  const workspaces = useCloudWorkspaces().map((workspace) => ({
    ...workspace,
    name: shownWorkspaceName(workspace.name, t),
  }));
  const bridge = localWorkspaceBridge();
  // With nothing left out the notice is a success. With two files left out it is a warning that
  // lists both. If the slug is no longer among the workspaces, it stands in for the name, and exit
  // gets null.
  const onCopied = (slug: string, leftOut: readonly string[]): void => {
    const workspace = workspaces.find((one) => one.slug === slug);
    onClose();
    const about = { name: workspace?.name ?? slug, files: wordList(leftOut, locale) };
    showToast(t(leftOut.length ? 'privateShare.copiedWithout' : 'privateShare.copied', about), {
      kind: leftOut.length ? 'warning' : 'success',
      action: { label: t('privateShare.goThere'), onClick: () => void bridge?.exit(workspace?.id ?? null) },
    });
  };
  return (
    bridge && (
      <CopyToWorkspace
        name={titleOf(key)}
        workspaces={workspaces}
        copy={async (slug) =>
          (await flushPendingSave({ of: key }))
            ? bridge.copyToCloud({ key, slug })
            : { ok: false, error: 'unsaved' }
        }
        onCopied={onCopied}
        onClose={onClose}
      />
    )
  );
}

function titleOf(key: string): string {
  // Takes off one ending, in capitals or not: "Plan.v2.HTML" becomes "Plan.v2". A name without
  // such an ending stays whole.
  return leafOf(key).replace(/\.html?$/i, '');
}
