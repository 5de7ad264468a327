// What the generation stream shows: pictures, sound, a video or pages, and where they lie.
import { parentOf } from '#shared/files/drive-path.ts';

export interface StreamTarget {
  kind: 'images' | 'audio' | 'video' | 'pages';
  folderPath?: string;
  filePath?: string;
  /** The run is still at work. */
  live: boolean;
  /** It changes pages that are there. */
  edit?: true;
}

export interface StreamInputs {
  imageRun?: { folder: string } | null;
  audioRun?: { folder?: string | null; done: boolean } | null;
  videoRun?: { filePath?: string | null; folderPath?: string | null; refused?: string | null } | null;
  /** What the request asked for, while no run has begun. */
  intent?: string | null;
  /** A finished thing that is shown again. */
  reopened?: { outputType?: string; filePath?: string | null; folderPath?: string | null } | null;
  isDone?: boolean;
  isAiActive?: boolean;
  fileEdit?: { path: string } | null;
  folderEdit?: { path: string; status: string } | null;
  /** The page that a build was launched with. */
  entryPath?: string | null;
}

const LAUNCHING = '__launching__';

/** Null while there is nothing to show. */
export function streamTarget(state: StreamInputs): StreamTarget | null {
  const { imageRun, audioRun, videoRun, intent, reopened, fileEdit, folderEdit, entryPath } = state;
  const isAiActive = state.isAiActive === true;
  if (imageRun) return { kind: 'images', ...placeOf(imageRun.folder), live: true };
  if (audioRun) return { kind: 'audio', ...placeOf(audioRun.folder), live: !audioRun.done };
  if (intent === 'audio') return { kind: 'audio', live: false };
  if (videoRun)
    return { kind: 'video', ...placeOf(videoRun.folderPath, videoRun.filePath), live: !videoRun.refused };
  if (reopened?.outputType === 'video')
    return { kind: 'video', ...placeOf(reopened.folderPath, reopened.filePath), live: !state.isDone };
  if (intent === 'video') return { kind: 'video', live: false };
  if (intent === 'images') return { kind: 'images', live: false };
  if (fileEdit) {
    const place = placeOf(parentOf(fileEdit.path), fileEdit.path);
    return { kind: 'pages', edit: true, live: isAiActive, ...place };
  }
  if (folderEdit) {
    const { path, status } = folderEdit;
    return { kind: 'pages', edit: true, live: status === 'generating', ...placeOf(path, `${path}/index.html`) };
  }
  if (!entryPath || entryPath.includes(LAUNCHING)) return null;
  return {
    kind: 'pages',
    live: isAiActive,
    ...placeOf(entryPath.replace(/\/index\.html?$/i, ''), entryPath),
  };
}

function placeOf(folderPath?: string | null, filePath?: string | null): Partial<StreamTarget> {
  return { ...(folderPath ? { folderPath } : {}), ...(filePath ? { filePath } : {}) };
}
