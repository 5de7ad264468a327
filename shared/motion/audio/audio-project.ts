// Something that is read aloud: who says what, with which voices, and where it is silent.
import { AUDIO_SPEAKER_VOICES, type CastMember, type SpeakerVoice } from '../../page/making/cast-roles.ts';

export type AudioTurn = { speaker: string | null; text: string } | { pause: number };

export interface AudioProject {
  v: 1;
  title: string;
  lang?: string;
  cast: CastMember[];
  turns: AudioTurn[];
  /** What was recorded of each turn, as the service names it; null for what wasn't. */
  clips?: (string | null)[];
}

/** Longer than anybody reads aloud at a time: whatever is behind it is lost. */
export const AUDIO_PROJECT_MAX_TURNS = 1000;
/** Says what nobody is named for. */
export const NARRATOR = 'Narrator';

const SHORTEST_PAUSE = 0.5;
/** In seconds. */
export const LONGEST_PAUSE = 30;
const PAUSE = /^\[\s*pause\s*:?\s*(\d+(?:\.\d+)?)\s*(?:s|secs?|seconds)?\s*\]$/i;
const PAUSE_BEGINS = /^\[\s*pause/i;
/** The colon of a time or of an address ends no name. */
const LABELLED = /^([^:]{1,40}):(?!\/\/|(?<=\d:)\d)\s*(\S.*)$/;

/**
 * Lines that begin with names are a dialogue; else each paragraph is a turn. Here and there a sentence begins with words and
 * a colon, too: those are read aloud with the rest of it.
 */
export function scriptToTurns(
  script: string | null | undefined,
  most: number = AUDIO_PROJECT_MAX_TURNS,
): AudioTurn[] {
  const lines = String(script ?? '')
    .replace(/\\r\\n|\\n/g, '\n')
    .replace(/\r\n?/g, '\n')
    .split('\n')
    .map((line) => line.trim());
  const spoken = lines.filter((line) => line && !PAUSE_BEGINS.test(line));
  const labelOf = (line: string) => LABELLED.exec(line)?.[1]?.trim().toLowerCase() || null;
  const labelled = spoken.map(labelOf).filter((label) => label !== null);
  const labels = new Set(labelled);
  // Where two people speak once each, and long, only the beginning tells.
  const beginsWithName = labelOf(spoken[0] ?? '') !== null;
  const isNamed = beginsWithName || labelled.length > labels.size || labelled.length * 2 >= spoken.length;
  const isDialogue = labels.size > 1 && isNamed;
  // "Remember three things: …" is no name in front of the only line.
  const isSentence = spoken.length === 1 && (labelled[0]?.split(/\s+/).length ?? 0) > 2;
  const isOneVoice = labels.size === 1 && !isSentence && spoken.every((line) => labelOf(line) !== null);

  const turns: AudioTurn[] = [];
  let paragraph = '';
  const close = () => {
    if (paragraph) turns.push({ speaker: null, text: paragraph });
    paragraph = '';
  };
  for (const line of lines) {
    const pause = PAUSE.exec(line)?.[1];
    if (pause) {
      close();
      turns.push({ pause: Math.min(LONGEST_PAUSE, Math.max(SHORTEST_PAUSE, Number(pause))) });
    } else if (!isDialogue) {
      const words = isOneVoice ? (LABELLED.exec(line)?.[2] ?? line) : line;
      if (words) paragraph += (paragraph && ' ') + words;
      else close();
    } else if (line) {
      const [, speaker, text] = LABELLED.exec(line) ?? [];
      const last = turns.at(-1);
      if (speaker?.trim() && text) turns.push({ speaker: speaker.trim(), text });
      else if (last && 'text' in last) last.text += ` ${line}`;
      else turns.push({ speaker: null, text: line });
    }
  }
  close();
  return Number.isFinite(most) ? turns.slice(0, most) : turns;
}

/** The script as people read it. */
export function turnsToScript(turns: readonly AudioTurn[]): string {
  return turns
    .map((turn) => {
      if ('pause' in turn) return `[pause ${turn.pause}]`;
      return turn.speaker ? `${turn.speaker}: ${turn.text}` : turn.text;
    })
    .join('\n');
}

/** A voice for everybody who speaks, in the order in which they begin: the suggested one, else a woman's and a man's in turn. */
export function completeCast(
  turns: readonly AudioTurn[],
  suggested: readonly { name: string; voice: string }[] = [],
): CastMember[] {
  const cast = new Map<string, CastMember>();
  for (const turn of turns) {
    if ('pause' in turn) continue;
    const name = turn.speaker ?? NARRATOR;
    const key = name.toLowerCase();
    if (cast.has(key)) continue;
    const wanted = suggested.find((one) => one.name.toLowerCase() === key)?.voice;
    const known = AUDIO_SPEAKER_VOICES.find((voice) => voice === wanted);
    const inTurn: SpeakerVoice = cast.size % 2 === 0 ? 'woman' : 'man';
    cast.set(key, { name, voice: known ?? inTurn });
  }
  return [...cast.values()];
}
