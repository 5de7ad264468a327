// Writes down what was said, and reads scripts aloud, on this computer.
import { readFile, rm } from 'node:fs/promises';
import type { TranscribeAnswer } from '#shared/device-ai/audio-routes.ts';
import type { DeviceAnswer } from '#shared/device-ai/device-states.ts';
import {
  AUDIO_SPEAKER_VOICES,
  type CastMember,
  castRoles,
  type SpeakerVoice,
} from '#shared/page/making/cast-roles.ts';
import { inPieces } from '#shared/text/sentences.ts';
import { listIn, objectIn } from '#shared/values/given.ts';
import { LineProgramError } from '../line-program.ts';
import type { DeviceRouteContext } from '../registry.ts';
import type { AudioEngine } from './audio-engine.ts';
import type { Sound } from './m4a.ts';
import type { SystemVoices } from './system-voices.ts';

export interface SpeechHost {
  /**
   * Null means that there is no engine: transcribe then answers 503, and #speak turns to `system`.
   * An engine without `hears` can still speak, but transcribe refuses it in the same way.
   */
  current(): { engine: AudioEngine; speaks: string; hears?: string } | null;
  /** On macOS. */
  system: SystemVoices | null;
}

/** What a voice is handed at once: a longer text is said in several pieces. */
const MOST_TEXT = 4000;
/**
 * In seconds. turnsIn brings a pause into this range, so -2 becomes 0 and 90 becomes 30.
 */
const MOST_PAUSE = 30;

interface Turn {
  /** In seconds. */
  pause?: number;
  /**
   * Empty for a pause, so record can tell by it whether there is anything to say.
   */
  text: string;
  speaker: string;
}

export class DeviceSpeech {
  readonly #host: SpeechHost;

  constructor(host: SpeechHost) {
    this.#host = host;
  }

  /**
   * Puts its failures into the answer's body as a code. An error that isn't a LineProgramError is
   * thrown on to the caller.
   */
  async transcribe(
    { pcm, lang }: Record<string, unknown>,
    signal: DeviceRouteContext['signal'],
  ): Promise<DeviceAnswer> {
    const answer = (status: number, body: TranscribeAnswer) => ({ status, body: JSON.stringify(body) });
    const current = this.#host.current();
    // Asked before the audio is looked at, so without a hearing engine even an empty request gets
    // 503 and not 400.
    if (!current?.hears) return answer(503, { error: 'unavailable' });
    if (typeof pcm !== 'string' || !pcm) return answer(400, { error: 'no_audio' });
    try {
      const heard = await current.engine.transcribe({ pcm }, languageOf(lang), current.hears, { signal });
      return answer(200, { text: heard.text, lang: heard.lang });
    } catch (error) {
      if (!(error instanceof LineProgramError)) throw error;
      // These two say something about the recording or its language, so they go out as a normal
      // answer. Other codes mean that the engine couldn't do its work, and give 503.
      const isAnswer = error.code === 'no_audio' || error.code === 'unsupported_language';
      return answer(isAnswer ? 200 : 503, { error: error.code });
    }
  }

  /**
   * Sends a "voicing" event before each turn and closes with one `done` event, which has either
   * the recording or an error code. Turns are spoken one after another, because their order in
   * `spoken` is their order in the recording.
   */
  async record(
    body: Record<string, unknown>,
    send: (event: object) => void,
    signal: DeviceRouteContext['signal'],
  ): Promise<void> {
    const lang = languageOf(body.lang);
    // A long text has become several turns here, so the progress that is sent counts pieces, not
    // the script's own entries.
    const turns = turnsIn(body.turns);
    const end = (error: string) => send({ done: true, error });
    // A script of nothing but pauses ends here, before any voice is started.
    if (!turns.some(({ text }) => text)) return end('empty');
    const roles = castRoles(castIn(body.cast));
    const spoken: (Sound | number)[] = [];
    const { makeM4a, readWav } = await import('./m4a.ts');
    try {
      for (const [at, { pause, text, speaker }] of turns.entries()) {
        if (signal.aborted) return end('cancelled');
        send({ phase: 'voicing', turn: at + 1, turns: turns.length });
        if (pause !== undefined) {
          spoken.push(pause);
          continue;
        }
        // The name is looked up in lower case, so the keys of `roles` have to be in lower case
        // too. A speaker without a role gets "woman-1".
        const path = await this.#speak(text, lang, roles[speaker.toLowerCase()] ?? 'woman-1', signal);
        if (!path) return end('unavailable');
        spoken.push(readWav(await readFile(path)));
        // readWav has copied the samples into an array of its own, so the file isn't needed any
        // more.
        await rm(path, { force: true });
      }
    } catch (error) {
      // Stopping a voice makes its call fail, so the signal is asked before the error: the
      // listener then hears "cancelled" and not the engine's code.
      if (signal.aborted) return end('cancelled');
      if (!(error instanceof LineProgramError)) throw error;
      return end(error.code);
    }
    const { bytes, sec } = await makeM4a(spoken);
    send({ done: true, m4a: Buffer.from(bytes).toString('base64'), sec, bytes: bytes.length });
  }

  /** Null when nothing here speaks the language. */
  async #speak(text: string, lang: string, role: string, signal: AbortSignal): Promise<string | null> {
    const { system } = this.#host;
    const current = this.#host.current();
    if (current) return (await current.engine.speak(text, lang, current.speaks, role, { signal })).path;
    // Roles count from 1 and pickSystemVoice counts from 0: "girl-2" becomes the kind "girl" with
    // index 1.
    const [kind, number] = role.split('-') as [SpeakerVoice, string];
    return system ? system.speak(text, lang, kind, Number(number) - 1, signal) : null;
  }
}

function languageOf(lang: unknown): string {
  // "pt-BR" passes; "pt_BR", "english" and anything that isn't a string become "en".
  return typeof lang === 'string' && /^[a-z]{2,3}(?:-[a-z\d]{2,8})*$/i.test(lang) ? lang : 'en';
}

function turnsIn(value: unknown): Turn[] {
  return listIn(value)
    .map(objectIn)
    .flatMap(({ pause, text, speaker }): Turn[] => {
      // A number in `pause` wins over a text in the same entry, which is then dropped.
      if (typeof pause === 'number')
        return [{ pause: Math.min(MOST_PAUSE, Math.max(0, pause)), text: '', speaker: '' }];
      const words = typeof text === 'string' ? inPieces(text, MOST_TEXT) : [];
      return words.map((piece) => ({ text: piece, speaker: typeof speaker === 'string' ? speaker : '' }));
    });
}

/** Narration without a speaker has the first voice of the cast. */
function castIn(value: unknown): CastMember[] {
  const cast = listIn(value)
    .map(objectIn)
    .map(({ name, voice }) => ({
      name: typeof name === 'string' ? name : '',
      voice: AUDIO_SPEAKER_VOICES.find((known) => known === voice) ?? 'woman',
    }));
  // turnsIn gives a turn without a speaker the name '', so a member with that name is added unless
  // the cast has one. An empty cast stays empty, as there is no first voice to take.
  return cast.some(({ name }) => !name) || cast.length === 0
    ? cast
    : [...cast, { name: '', voice: cast[0]!.voice }];
}
