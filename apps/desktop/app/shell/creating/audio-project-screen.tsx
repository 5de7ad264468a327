// Something to listen to is written and recorded. Closed, it keeps what was written, and goes on being made.
import { type ReactNode, useEffect, useState } from 'react';
import { putArtifact } from '../../chat/store/chat-store.ts';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { forgetBuiltRequest } from '../../create/composer/request-recall.ts';
import { useReturnToWriting } from '../../editor/view/keyboard-return.ts';
import { SCRIPT_CALL } from '../../generation/audio/audio-calls.ts';
import { AudioProjectFlow } from '../../motion/audio/audio-project-flow.tsx';
import type { AudioDestination, RecordedProject } from '../../motion/audio/audio-routes.ts';
import { audioRun, beginAudio, dropAudio, moveAudio, writeScript } from '../../motion/audio/audio-run.ts';
import { insertMedia } from '../explainers/explainer-doors.ts';
import { onPathMove } from '../files/path-moves.ts';
import { refreshTreeForPath } from '../files/tree/folder-tree.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';

export interface AudioProjectWish {
  dest: AudioDestination;
  request?: string;
  /** The request is what is to be said, word for word. */
  isOwnScript?: boolean;
  lang?: string;
}

const WIDTH = 760;

onPathMove(moveAudio);

export function AudioProjectScreen({ about, onClose }: OverlayProps<AudioProjectWish | null>): ReactNode {
  useReturnToWriting();
  const { t, locale } = useTranslation();
  // Before anything is drawn: the field for the wish takes the keyboard at once.
  useState(() => {
    const top = activeWorkspace.get()?.slug ?? '';
    const { dest = { kind: 'folder', folderPath: top } as const, request, isOwnScript, lang } = about ?? {};
    beginAudio({ dest, request, isOwnScript, lang: lang ?? locale, onMade });
  });
  // Whoever has said it already needn't say it again, unless a script that they have would go for it.
  useEffect(() => {
    const run = audioRun.get();
    if (about?.request && run?.phase === 'asking' && !run.before) void writeScript();
  }, [about]);
  const run = useStore(audioRun);
  const leave = () => {
    if (audioRun.get()?.phase === 'done') dropAudio();
    onClose();
  };
  return (
    <QuietDialog
      title={(run?.phase === 'done' && run.result?.title) || t('audioPlan.title')}
      width={WIDTH}
      testId="audio-project"
      onClose={leave}
    >
      {run && (
        <AudioProjectFlow
          run={run}
          canWrite={aiCallOffered(SCRIPT_CALL)}
          // A conversation's files stay with it.
          onInsert={
            run.dest.kind === 'chat'
              ? undefined
              : (path) => {
                  leave();
                  void insertMedia('audio', path);
                }
          }
          onShow={(path) => {
            const isInChat = run.dest.kind === 'chat';
            leave();
            // Its card stands in the conversation.
            if (!isInChat) void handleOpenFilePath(path, { explicit: true });
          }}
        />
      )}
    </QuietDialog>
  );
}

function onMade({ result: { key }, artifact }: RecordedProject, dest: AudioDestination): void {
  void refreshTreeForPath(key);
  // The field in which it was asked for is empty again.
  forgetBuiltRequest(audioRun.get()?.request ?? '');
  if (artifact && dest.kind === 'chat') putArtifact(dest.threadId, artifact);
  if (openOverlays.get().has('audioProject')) return;
  dropAudio();
  showToast(t('audioPlan.ready'), {
    kind: 'success',
    ...(dest.kind !== 'chat' && {
      action: { label: t('drive.open'), onClick: () => void handleOpenFilePath(key, { explicit: true }) },
    }),
  });
}
