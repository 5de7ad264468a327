// What speaks on this computer now, for the program's own work.
import type { SpeakerVoice } from '#shared/page/making/cast-roles.ts';
import type { AudioEngine } from './audio-engine.ts';
import type { SpeechHost } from './device-speech.ts';

export interface CurrentSpeech {
  /** The family of voices that it speaks with. */
  family: string;
  /** The file that it answers belongs to whoever asked. */
  speak(...spoken: Parameters<AudioEngine['speak']>): Promise<{ path: string }>;
}

let host: SpeechHost | null = null;

export function speakWith(current: SpeechHost): void {
  host = current;
}

/** Null when nothing speaks here. */
export function currentSpeech(): CurrentSpeech | null {
  const current = host?.current();
  if (current) {
    const { engine, speaks } = current;
    return { family: speaks, speak: (...spoken) => engine.speak(...spoken) };
  }
  const system = host?.system;
  if (!system) return null;
  return {
    family: 'system',
    async speak(text, lang, _family, voice, { signal = new AbortController().signal } = {}) {
      const [kind, number] = voice.split('-') as [SpeakerVoice, string];
      const path = await system.speak(text, lang, kind, Number(number) - 1, signal);
      if (!path) throw Object.assign(new Error('no voice'), { code: 'unsupported_language' });
      return { path };
    },
  };
}
