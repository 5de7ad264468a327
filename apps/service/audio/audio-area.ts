// Scripts for something that is read aloud, and their recordings, in a folder or in a chat.
import { leafOf } from '#shared/files/drive-path.ts';
import { childRel, parentRel } from '#shared/files/local-key.ts';
import {
  AUDIO_PROJECT_MAX_TURNS,
  type AudioProject,
  type AudioTurn,
  LONGEST_PAUSE,
} from '#shared/motion/audio/audio-project.ts';
import type { AudioMade, AudioRoutes } from '#shared/service/audio.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { replaceSeen } from '../../desktop/main/workspace/replace-seen.ts';
import { RevisionConflict } from '../../desktop/main/workspace/write-fence.ts';
import type { Person } from '../accounts/people.ts';
import { type Area, type PersonsCall, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { isSeen } from '../sharing/seen-store.ts';
import { roleAt } from '../sharing/shared-folders.ts';
import { placeNow } from '../workspaces/renamed-items.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { endVoice, serviceVoice, speakProject } from './record-project.ts';
import { sampleScript } from './sample-script.ts';

export function audioArea({ workspaces, changed, options }: World): Area {
  const write = signedIn(async (call) => {
    const { request, lang } = await call.json();
    if (typeof request !== 'string' || !request.trim()) return refusal(400, 'Say what you would like to hear.');
    await options.intakePace?.();
    return sampleScript(request, typeof lang === 'string' ? lang : undefined);
  });

  return {
    end: endVoice,
    routes: {
      'POST /audio/script': write,
      'POST /chat/threads/:thread/audio-script': write,
      'POST /audio/make': signedIn(async (call) => {
        const sent = await call.json();
        const workspace = workspaceAt(workspaces, call.person, sent.fileKey || sent.folderPath);
        if (!workspace) return refusal(403, 'You can only read here');
        const { store } = workspace;
        const folder = sent.fileKey ? parentRel(store.relOf(sent.fileKey)) : store.relOf(sent.folderPath);
        const made = await recordInto(workspace, call.person, folder, sent);
        if (!(made instanceof Response)) changed(workspace, { type: 'created', filePath: made.key });
        return made;
      }),
    } satisfies RoutesFor<AudioRoutes>,
  };
}

/** Some three hours. All of it lies in memory while it is put together. */
const MOST_LETTERS = 150_000;

/** What a window sends may be anything. */
function cleanTurn(turn: AudioTurn): AudioTurn {
  if ('pause' in turn) return { pause: Math.min(LONGEST_PAUSE, Math.max(0, Number(turn.pause) || 0)) };
  return { ...turn, text: String(turn.text ?? '') };
}

/** Of a person who may write there. */
function workspaceAt(workspaces: Workspace[], person: Person, path: unknown): Workspace | undefined {
  return workspaces.find(
    ({ slug, roles }) => slug === String(path).split('/')[0] && (roles[person.id] ?? 'VIEWER') !== 'VIEWER',
  );
}

/** Writes over the recording, unless somebody has put another one there meanwhile: that stays, and the answer is false. */
async function replaced(store: LocalStore, rel: string, seen: string, mp3: Uint8Array): Promise<boolean> {
  try {
    await replaceSeen(store, rel, mp3, seen);
    return true;
  } catch (error) {
    if (error instanceof RevisionConflict) return false;
    throw error;
  }
}

/** The file that is recorded anew keeps its name; a new one takes a free one. */
export async function recordInto(
  workspace: Workspace,
  person: Person,
  folder: string,
  sent: Awaited<ReturnType<PersonsCall['json']>>,
): Promise<AudioMade | Response> {
  const { store } = workspace;
  const project = { v: 1, ...(sent.project as object) } as AudioProject;
  const isSpoken = Array.isArray(project.turns) && project.turns.some((turn) => 'text' in turn && turn.text);
  if (!isSpoken || !Array.isArray(project.cast)) return refusal(400, 'There is nothing to read aloud.');
  if (sent.fileKey && !/\.mp3$/i.test(String(sent.fileKey))) return refusal(400, 'That is not a recording.');
  const voice = serviceVoice();
  if (!voice) return refusal(503, 'Nothing speaks here: install espeak-ng.', 'unavailable');
  project.turns = project.turns.slice(0, AUDIO_PROJECT_MAX_TURNS).map(cleanTurn);
  const letters = project.turns.reduce((sum, turn) => sum + ('text' in turn ? turn.text.length : 0), 0);
  if (letters > MOST_LETTERS) return refusal(400, 'This is too long to be read aloud in one piece.');
  const stem = (project.title || 'Recording')
    .replace(/[\s\p{Cc}<>:"/\\|?*]+/gu, ' ')
    .trim()
    .slice(0, 60);
  const wanted = `${stem.replace(/^\.+|[ .]+$/g, '') || 'Recording'}.mp3`;
  const known = sent.fileKey ? childRel(folder, leafOf(String(sent.fileKey)), store.rules) : null;
  const beside = store.keyOf(known ?? childRel(folder, wanted, store.rules));
  const folderNow = store.following(folder);
  const seen = known && (await store.revision(await placeNow(workspace, known)));
  const { mp3, seconds, clips, recorded, reused } = await speakProject(voice, store, project, beside);
  // Speaking takes a while: their right to write there may have ended.
  if ((roleAt(workspace, store.keyOf(folderNow()), person) ?? 'VIEWER') === 'VIEWER')
    return refusal(403, 'You can only read here');
  // Somebody else may have taken the name since, or given the file another one.
  const place = { ensureUnique: true, uniqueStyle: 'paren', content: mp3 } as const;
  const now = known && (await placeNow(workspace, known));
  // In somebody else's private folder, it is theirs.
  const there = now && isSeen(store, now) ? now : null;
  const isReplaced = there && seen && (await replaced(store, there, seen, mp3));
  const rel = isReplaced ? there : (await store.createFile(folderNow(), wanted, place)).rel;
  return {
    key: store.keyOf(rel),
    filename: leafOf(rel),
    title: project.title || stem,
    durationSec: seconds,
    recorded,
    reused,
    project: { ...project, clips },
  };
}
