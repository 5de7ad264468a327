// Has the service write something to be read aloud, and read it aloud. Neither is asked a second time by itself: both cost.
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { leafOf } from '#shared/files/drive-path.ts';
import type { AudioProject } from '#shared/motion/audio/audio-project.ts';
import type { AudioRecordBody, AudioScriptAnswer, AudioScriptBody } from '#shared/service/audio.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';

/**
 * "none" goes to the same routes as "folder", only without a `folderPath`.
 */
export type AudioDestination =
  { kind: 'chat'; threadId: string } | { kind: 'folder'; folderPath: string } | { kind: 'none' };

export interface AudioResult {
  /**
   * The path of the file: `path` of the artifact for a chat, `key` of the answer otherwise.
   */
  key: string;
  filename: string;
  title: string;
  /** 0 when nobody has said it. */
  durationSec: number;
}

export interface RecordedProject {
  result: AudioResult;
  project: AudioProject;
  /** A chat's new card. */
  artifact?: ChatArtifact;
}

/**
 * With `fileKey`, the request names the existing file; without it, the field is absent from the
 * body.
 */
export interface RecordOptions {
  /** The file that is recorded anew. */
  fileKey?: string;
  signal?: AbortSignal;
}

/**
 * Two minutes for writing, and below five for recording.
 */
const SCRIPT_MS = 120_000;
const RECORD_MS = 300_000;

const log = createLogger('audio-run');

/**
 * A chat has a route of its own with the thread in the address; the other two share one and differ
 * only in the body.
 */
export function askAudioScript(
  dest: AudioDestination,
  body: AudioScriptBody,
  signal?: AbortSignal,
): Promise<AudioScriptAnswer> {
  const options = { timeoutMs: SCRIPT_MS, noRetry: true, signal };
  if (dest.kind === 'chat') {
    const thread = { thread: dest.threadId };
    return ask('POST /chat/threads/:thread/audio-script', thread, { body, ...options });
  }
  // Spread after `body`, so the folder of the destination wins over one that the body might
  // already name.
  const place = dest.kind === 'folder' ? { folderPath: dest.folderPath } : {};
  return ask('POST /audio/script', {}, { body: { ...body, ...place }, ...options });
}

/**
 * Both branches end in the same shape, but from different answers. A chat returns just its
 * artifact, so the project is handed back as it came in; the other route returns a project of its
 * own, which callers should go on with.
 */
export async function recordAudioProject(
  dest: AudioDestination,
  project: AudioProject,
  { fileKey, signal }: RecordOptions = {},
): Promise<RecordedProject> {
  // Only these four fields are sent, whatever else the project carries.
  const { title, lang, cast, turns } = project;
  const options = { timeoutMs: RECORD_MS, noRetry: true, signal };
  const body: AudioRecordBody = { project: { title, lang, cast, turns }, ...(fileKey && { fileKey }) };
  if (dest.kind === 'chat') {
    const thread = { thread: dest.threadId };
    const { artifact } = await ask('POST /chat/threads/:thread/audio', thread, { body, ...options });
    const filename = artifact.name;
    // An untitled project is named after its file: "tide.mp3" gives "tide".
    const named = title || filename.replace(/\.mp3$/i, '');
    // The artifact is not asked for a length, hence the 0 that stands for unknown.
    return { result: { key: artifact.path, filename, title: named, durationSec: 0 }, project, artifact };
  }
  const place = dest.kind === 'folder' ? { folderPath: dest.folderPath } : {};
  const made = await ask('POST /audio/make', {}, { body: { ...body, ...place }, ...options });
  log.info('[audio-run] made', made.durationSec, made.recorded, made.reused);
  // If the answer has no filename, the last part of the key serves as one.
  const { key, durationSec } = made;
  return {
    result: { key, filename: made.filename || leafOf(key), title: made.title, durationSec },
    project: made.project,
  };
}
