// Has this computer write down a whole recording, and turns one that somebody attaches into its words.
import { showPrivateUnavailable } from '../../core/ai/ai-gate.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { lacksPack, offerSpeechModel } from '../private-setup/offers.ts';
import { HEARING_RATE, hearOnDeviceDetailed } from './hear-on-device.ts';
import { deviceSpeaks } from './record.ts';
import { decodeToMono16k, LONGEST_HEARD_SEC, pieces } from './samples.ts';

export interface TranscribeOptions {
  /**
   * A first guess: it goes along with the pieces until one of them reports a language.
   */
  lang?: string;
  signal?: AbortSignal;
  /** Hears how many pieces are done. */
  onProgress?(done: number, total: number): void;
}

export type Transcript =
  | { text: string; lang: string | null; sec: number }
  | { error: 'no_audio' | 'cancelled' | 'unavailable' | 'failed' };

const TRANSCRIBE_CALL = 'audio.transcribe';
const RECORDINGS = new Set('mp3 m4a wav ogg oga opus flac aac webm mp4 mov'.split(' '));
const LEAST_SEC = 0.5;
/**
 * Languages whose pieces are joined without a space in between.
 */
const WITHOUT_SPACES = ['zh', 'ja', 'th'];

const log = createLogger('transcript');

/**
 * Decodes the recording, cuts it into pieces and hears them one after another. Silent pieces are
 * passed over, but any other failure ends the whole and drops the words heard so far. If every
 * piece comes back silent, the answer is an empty text and no error.
 */
export async function transcribeFileOnDevice(
  bytes: Uint8Array,
  { lang: given, signal, onProgress }: TranscribeOptions = {},
): Promise<Transcript> {
  const began = Date.now();
  let samples: Float32Array;
  try {
    samples = await decodeToMono16k(bytes);
  } catch (error) {
    log.warn('[transcript] decode failed', String(error).slice(0, 120));
    return { error: 'no_audio' };
  }
  // Half a second is 8000 samples; anything shorter isn't sent to the engine.
  if (samples.length < LEAST_SEC * HEARING_RATE) return { error: 'no_audio' };

  const parts = pieces(samples);
  const texts: string[] = [];
  let lang = given ?? null;
  let isLangHeard = false;
  for (const [at, [start, end]] of parts.entries()) {
    if (signal?.aborted) return { error: 'cancelled' };
    const heard = await hearOnDeviceDetailed(samples.subarray(start, end), lang, signal);
    if ('error' in heard) {
      if (heard.error === 'no_audio') continue;
      // An aborted request comes back as "failed", so the signal decides whether it was a cancel.
      return { error: signal?.aborted ? 'cancelled' : heard.error };
    }
    // The first language heard replaces the given one and then stays. With "en" given and "fr"
    // heard first, later pieces are sent as "fr", whatever they report. It also decides how the
    // pieces are joined.
    if (heard.lang && !isLangHeard) {
      lang = heard.lang;
      isLangHeard = true;
    }
    const text = heard.text.trim();
    if (text) texts.push(text);
    onProgress?.(at + 1, parts.length);
  }
  const sec = samples.length / HEARING_RATE;
  log.info('[transcript] heard', Math.round(sec), parts.length, Date.now() - began);
  return { text: texts.join(WITHOUT_SPACES.includes(lang ?? '') ? '' : ' '), lang, sec };
}

export function isRecording(name: string): boolean {
  return RECORDINGS.has(endingOf(name));
}

function endingOf(name: string): string {
  // "Talk.MP3" gives "mp3"; a name without an ending of one to five letters or digits gives the
  // empty text.
  return /\.([a-z\d]{1,5})$/i.exec(name)?.[1]?.toLowerCase() ?? '';
}

/** What is attached in place of a file: of a recording its words, of every other one itself. Null: the person knows why. */
export async function chatFileFor(
  name: string,
  bytes: Uint8Array,
  type: string,
  onListening?: () => void,
): Promise<File | null> {
  const extension = endingOf(name);
  if (!isRecording(name))
    return new File([new Uint8Array(bytes)], name, { type: type || 'application/octet-stream' });
  // Once the offer is accepted, the routes aren't asked whether the engine can take the call; the
  // attempt below finds out.
  if (lacksPack(TRANSCRIBE_CALL)) {
    if (!(await offerSpeechModel())) return null;
  } else if (!deviceSpeaks(TRANSCRIBE_CALL)) {
    showPrivateUnavailable(TRANSCRIBE_CALL);
    return null;
  }
  onListening?.();
  let heard = await transcribeFileOnDevice(bytes);
  // The engine can turn out to be unavailable only when it is called. The model is then offered
  // and the recording heard once more, not again after that.
  if ('error' in heard && heard.error === 'unavailable' && (await offerSpeechModel()))
    heard = await transcribeFileOnDevice(bytes);
  if ('error' in heard) {
    log.info('[private-transcript] not heard', heard.error);
    showToast(t(`transcript.${heard.error === 'no_audio' ? 'silent' : 'failed'}`, { name }), { kind: 'error' });
    return null;
  }
  const { text, sec } = heard;
  log.info('[private-transcript] heard', Math.round(sec), text.length);
  // Decoding stops at an hour, so a recording of 90 minutes arrives here with exactly 3600
  // seconds. One that lasts just an hour gets the notice as well.
  if (sec >= LONGEST_HEARD_SEC)
    showToast(t('transcript.cut', { name, minutes: LONGEST_HEARD_SEC / 60 }), { kind: 'info' });
  // Takes off the ending and its dot: "Talk.mp3" loses four characters and becomes "Talk". The
  // ending can't be empty here, as `isRecording` has matched it.
  const stem = name.slice(0, -extension.length - 1);
  // The "…" keeps the file from being empty when no words were heard.
  return new File([text || '…'], `${stem} (transcript).txt`, { type: 'text/plain' });
}
