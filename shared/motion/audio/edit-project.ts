// Changes to what is read aloud, and which of its turns must be recorded again after them. What was recorded of a turn stays
// with the turn.

import { parentOf } from '../../files/drive-path.ts';
import { type CastMember, castRoles, type SpeakerVoice } from '../../page/making/cast-roles.ts';
import { flyHash } from '../../text/content-hash.ts';
import { oneLine } from '../../text/one-line.ts';
import { type AudioProject, type AudioTurn, completeCast, NARRATOR } from './audio-project.ts';

const CLIPS = '/.audio/clips/';

/** With an empty line after the turn, for whoever would speak next. */
export function addLineAfter(project: AudioProject, index: number): AudioProject {
  const speakers = speakersOf(project.turns);
  const last = project.turns.slice(0, index + 1).findLast((turn) => 'text' in turn);
  const lastSpeaker = last && 'text' in last ? (last.speaker ?? NARRATOR) : null;
  const [only = null] = speakers;
  const next = speakers.length > 1 ? (speakers.find((name) => !isSame(name, lastSpeaker)) ?? only) : only;
  const speaker = next === null || isSame(next, NARRATOR) ? null : next;
  return spliced(project, index + 1, 0, [{ speaker, text: '' }]);
}

export function changeTurn(project: AudioProject, index: number, turn: AudioTurn): AudioProject {
  return { ...project, turns: project.turns.with(index, turn) };
}

export function removeTurn(project: AudioProject, index: number): AudioProject {
  return spliced(project, index, 1, []);
}

export function changeVoice(project: AudioProject, name: string, voice: SpeakerVoice): AudioProject {
  const cast = castOf(project).map((one) => (isSame(one.name, name) ? { ...one, voice } : one));
  return { ...project, cast };
}

/** Without the lines that say nothing. */
export function withoutEmptyLines(project: AudioProject): AudioProject {
  return project.turns.reduceRight(
    (kept, turn, index) => ('text' in turn && !turn.text.trim() ? removeTurn(kept, index) : kept),
    project,
  );
}

/** Those who speak, in the order in which they begin. */
export function speakersOf(turns: readonly AudioTurn[]): string[] {
  return completeCast(turns).map(({ name }) => name);
}

/** Everybody who speaks has a voice. Those who are there keep their places: the voices of a kind go by them. */
export function castOf({ cast, turns }: Pick<AudioProject, 'cast' | 'turns'>): CastMember[] {
  const isKnown = ({ name }: CastMember) => cast.some((one) => isSame(one.name, name));
  return [...cast, ...completeCast(turns).filter((one) => !isKnown(one))];
}

/** The key of what is recorded of each turn beside an audio file; null for a pause. */
export function clipKeys(project: AudioProject, audioKey: string): (string | null)[] {
  const roles = castRoles(castOf(project));
  return project.turns.map((turn) => {
    if ('pause' in turn) return null;
    const role = roles[(turn.speaker ?? NARRATOR).toLowerCase()] ?? '';
    const said = oneLine(turn.text);
    return `${parentOf(audioKey)}${CLIPS}${flyHash(JSON.stringify([said, role, project.lang ?? '']))}.wav`;
  });
}

/** One flag for each turn: its words, its voice or the language are others than when it was recorded. */
export function changedTurns(project: AudioProject): boolean[] {
  const byFolder = new Map<string, (string | null)[]>();
  const keysIn = (folder: string) => {
    const keys = byFolder.get(folder) ?? clipKeys(project, `${folder}/x.mp3`);
    byFolder.set(folder, keys);
    return keys;
  };
  return project.turns.map((turn, index) => {
    if ('pause' in turn) return false;
    const clip = project.clips?.[index];
    if (!clip) return true;
    const end = clip.lastIndexOf(CLIPS);
    return end < 0 || keysIn(clip.slice(0, end))[index] !== clip;
  });
}

function spliced(project: AudioProject, at: number, gone: number, added: AudioTurn[]): AudioProject {
  const turns = project.turns.toSpliced(at, gone, ...added);
  if (!project.clips) return { ...project, turns };
  const all = project.turns.map((_, index) => project.clips?.[index] ?? null);
  return { ...project, turns, clips: all.toSpliced(at, gone, ...added.map(() => null)) };
}

function isSame(one: string, other: string | null): boolean {
  return one.toLowerCase() === other?.toLowerCase();
}
