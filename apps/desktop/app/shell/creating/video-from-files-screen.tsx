// A film of somebody's slides, pages and pictures, made without the chat. Closed, it keeps what was chosen and written, and goes
// on being made.
import { type ReactNode, useEffect, useMemo } from 'react';
import { flowOf, videoFlows } from '../../chat/video/flow-state.ts';
import { beginVideo, closeVideo, resumeVideo, type VideoHost } from '../../chat/video/flow-steps.ts';
import { VideoFlow } from '../../chat/video/video-flow.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { useReturnToWriting } from '../../editor/view/keyboard-return.ts';
import { type VideoFromFilesContext, videoFromFilesFor } from '../../motion/video-from-files.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { FILMS } from './films.ts';

/** There is one outside of conversations. */
const FLOW = '';
const WIDTH = 720;

/**
 * Which step is shown comes from the shared `videoFlows` store under `FLOW`, not from state of
 * this component, so unmounting the dialog loses nothing. Until a flow exists there, the title is
 * that of `sources`.
 */
export function VideoFromFilesScreen({
  about,
  onClose,
}: OverlayProps<VideoFromFilesContext | null>): ReactNode {
  useReturnToWriting();
  const { t } = useTranslation();
  const workspaceId = useStore(activeWorkspace)?.id ?? '';
  // The effect below depends on the host, so a new object on each render would make it resume the
  // flow each time. Only another workspace gives another one.
  const host = useMemo(() => hostFor(workspaceId), [workspaceId]);
  const step = useStore(videoFlows, (flows) => flows.get(FLOW)?.step) ?? 'sources';
  useEffect(() => {
    resumeVideo(FLOW, host);
    // Asked after `resumeVideo`, so that a flow which that call puts back is seen. A new one
    // begins when there is none, when the last is done, or when files were chosen while it is
    // still at `sources`. Past that step a running flow stays, even if other files come in with
    // `about`.
    const flow = flowOf(FLOW);
    const { paths, folderPath } = videoFromFilesFor(about);
    if (!flow || flow.step === 'done' || (paths.length > 0 && flow.step === 'sources'))
      beginVideo(FLOW, host, { paths, folderPath });
  }, [about, host]);
  const folders = FILMS.useFolders(true);
  // Only a finished film ends its flow on closing; at any other step the flow stays in the store
  // for the next opening.
  const leave = (): void => {
    if (flowOf(FLOW)?.step === 'done') closeVideo(FLOW, host);
    onClose();
  };
  return (
    <QuietDialog title={t(`slidesVideo.step.${step}`)} width={WIDTH} testId="video-from-files" onClose={leave}>
      <VideoFlow flowKey={FLOW} host={host} folders={folders} isFramed />
    </QuietDialog>
  );
}

/** The window was loaded again while a film was being made. */
export function followFilm(): void {
  resumeVideo(FLOW, hostFor(activeWorkspace.get()?.id ?? ''));
}

function hostFor(workspaceId: string): VideoHost {
  return {
    workspaceId,
    threadId: FLOW,
    saveFirst: FILMS.saveFirst,
    folderBeside: FILMS.folderBeside,
    // With the dialog open, its own last step tells that the film is done, and `leave` ends the
    // flow later. Otherwise both happen here: the flow is closed and a notice stays until somebody
    // acts on it.
    onMade({ path }) {
      FILMS.onMade(path);
      if (openOverlays.get().has('videoFromFiles')) return;
      closeVideo(FLOW, { threadId: FLOW });
      showToast(t('slidesVideo.step.done'), {
        kind: 'success',
        // It took minutes, and the person may be elsewhere.
        durationMs: Number.POSITIVE_INFINITY,
        action: { label: t('drive.open'), onClick: () => void handleOpenFilePath(path, { explicit: true }) },
      });
    },
  };
}
