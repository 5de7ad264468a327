// Where the person is, for whatever may come up by itself.
import { useMemo, useState } from 'react';
import { specForName } from '#shared/files/file-kind.ts';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { useChatFeature } from '../../chat/chat-feature.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { motionDoors } from '../../motion/flags.ts';
import type { MomentFacts } from '../../onboarding/moment-host.ts';
import { aiRunning } from '../ai-runs/run-status.ts';
import { mayEdit, openFile } from '../open-page/open-file.ts';
import { place } from '../place/place.ts';
import { mayPublishFile } from '../sharing/publish-doors.ts';

export function useMomentFacts(): MomentFacts {
  const user = useStore(session, (now) => now.user);
  const file = useStore(openFile);
  const where = useStore(place);
  const chat = useChatFeature();
  const video = useStore(motionDoors, ({ explainers }) => explainers);
  const generating = useStore(aiRunning, ({ active }) => active);
  const busy = useStore(openOverlays, (open) => open.size > 0);
  const openedAt = useOpenedAt(file?.opening ?? null);
  const editor = useMemo(() => {
    if (!file || !mayEdit(file) || where.previewMode || where.sourceView) return null;
    const kind = pageKindOfHtml(file.content);
    return kind === 'slides' ? 'deck' : kind;
  }, [file, where.previewMode, where.sourceView]);
  return {
    user,
    filePath: file?.filePath ?? null,
    editor,
    openedAt,
    previewOpen: file !== null && where.previewMode,
    sourceOpen: where.sourceView,
    presenting: where.presentMode,
    generating,
    canPublish: mayPublishFile(file),
    viewerIsImage: where.viewedFile !== null && specForName(where.viewedFile).kind === 'image',
    homeVisible: !file && !where.viewedFile && (where.mainPageOpen || where.driveDest !== null),
    busy,
    chat: chat.on,
    video,
    flagsKnown: chat.known,
  };
}

/** Another opening of the same page counts anew. */
function useOpenedAt(opening: number | null): number | null {
  const [seen, setSeen] = useState({ opening, at: Date.now() });
  if (seen.opening !== opening) setSeen({ opening, at: Date.now() });
  return opening === null ? null : seen.at;
}
