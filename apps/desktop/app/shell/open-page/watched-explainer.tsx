// An explainer that is being watched: its voice is brought up to date, and how far people watch is counted.
import { useStore } from '../../core/store.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { motionDoors } from '../../motion/flags.ts';
import { useMotionPlayAnalytics } from '../../motion/play-analytics.ts';
import { useVideoRun } from '../../motion/use-video-run.ts';
import { place } from '../place/place.ts';
import { showEditedFile } from './changes/reload-page.ts';
import { flushPendingSave } from './saving/flush-save.ts';

/**
 * Renders nothing and only runs two hooks for the open file: one gets the means to flush a pending
 * save and to show the file anew, the other counts plays under "preview" from what the frame
 * reports.
 */
export function WatchedExplainer({ filePath }: { filePath: string }): null {
  const isPreviewed = useStore(place, ({ previewMode }) => previewMode);
  const available = useStore(motionDoors, ({ explainers }) => explainers);
  useVideoRun({
    available,
    isPreviewedExplainer: isPreviewed,
    filePath,
    flushSave: () => flushPendingSave(),
    reloadOpenFile: (path) => void showEditedFile(path),
  });
  useMotionPlayAnalytics('preview', hearFrames);
  return null;
}

/**
 * Stands outside the component, so the hook is given the same function at each render.
 */
const hearFrames = (record: (message: unknown) => void) => onFrameReport('motion-player', record);
