// Records the microphone and has this computer write it down, with the interface of a browser's own recognition. Speech is cut
// where the person takes a breath.
import type { SpeechHeard, SpeechRecognizer } from '../../../core/ai/device-speech.ts';
import { HEARING_RATE, hearOnDeviceDetailed } from '../../../generation/audio/hear-on-device.ts';
import tap from './tap.js?url';

export class DeviceRecognizer implements SpeechRecognizer {
  lang = '';
  continuous = true;
  interimResults = false;
  onresult: ((event: SpeechHeard) => void) | null = null;
  onerror: ((event: { error: string }) => void) | null = null;
  onend: (() => void) | null = null;

  #sound = new SpeechCutter();
  #heard: Promise<void> = Promise.resolve();
  #over = new AbortController();
  #close: (() => void) | null = null;

  start(): void {
    void this.#record().catch((error: DOMException) => {
      this.#fail(error.name === 'NotAllowedError' ? 'not-allowed' : 'audio-capture');
    });
  }

  stop(): void {
    this.#close?.();
    this.#hear(this.#sound.rest());
    void this.#heard.then(() => this.#end());
  }

  abort(): void {
    this.#close?.();
    this.#end();
  }

  async #record(): Promise<void> {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    const context = new AudioContext({ sampleRate: HEARING_RATE });
    this.#close = () => {
      this.#close = null;
      for (const track of stream.getTracks()) track.stop();
      void context.close();
    };
    // The person may have stopped while the browser asked for the microphone.
    if (this.#over.signal.aborted) return this.#close();
    await context.audioWorklet.addModule(tap);
    const sound = new AudioWorkletNode(context, 'tap', { numberOfOutputs: 0 });
    sound.port.onmessage = ({ data }: MessageEvent<Float32Array>) => {
      const piece = this.#close && this.#sound.add(data);
      if (piece) this.#hear(piece);
    };
    context.createMediaStreamSource(stream).connect(sound);
  }

  /** One piece after the other. */
  #hear(piece: Float32Array | null): void {
    if (!piece) return;
    this.#heard = this.#heard.then(async () => {
      const { signal } = this.#over;
      if (signal.aborted) return;
      const hearing = await hearOnDeviceDetailed(piece, this.lang.split('-')[0] || null, signal);
      if (signal.aborted) return;
      if ('text' in hearing) {
        const result = Object.assign([{ transcript: hearing.text }], { isFinal: true });
        if (hearing.text.trim()) this.onresult?.({ resultIndex: 0, results: [result] });
      } else if (hearing.error !== 'no_audio') this.#fail(hearing.error);
    });
  }

  #fail(error: string): void {
    if (this.#over.signal.aborted) return;
    this.#close?.();
    this.onerror?.({ error });
    this.#end();
  }

  #end(): void {
    if (this.#over.signal.aborted) return;
    this.#over.abort();
    this.onend?.();
  }
}

/** Gathers samples and gives them out in pieces that hold speech. */
export class SpeechCutter {
  #parts: Float32Array[] = [];
  #length = 0;
  #quiet = 0;
  #hasSpeech = false;

  /** The piece that has come to its end with these samples. */
  add(samples: Float32Array): Float32Array | null {
    this.#parts.push(samples);
    this.#length += samples.length;
    const isLoud = loudness(samples) > LOUD;
    this.#quiet = isLoud ? 0 : this.#quiet + samples.length;
    this.#hasSpeech ||= isLoud;
    if (this.#hasSpeech) return this.#quiet >= BREATH || this.#length >= LONGEST ? this.rest() : null;
    // Of the silence before the first word, only its end is kept.
    while (this.#length - this.#parts[0]!.length > BREATH) this.#length -= this.#parts.shift()!.length;
    return null;
  }

  rest(): Float32Array | null {
    const piece = this.#hasSpeech ? new Float32Array(this.#length) : null;
    let at = 0;
    for (const part of this.#parts) {
      piece?.set(part, at);
      at += part.length;
    }
    this.#parts = [];
    this.#length = 0;
    this.#quiet = 0;
    this.#hasSpeech = false;
    return piece;
  }
}

const LOUD = 0.01;
const BREATH = 0.7 * HEARING_RATE;
const LONGEST = 20 * HEARING_RATE;

function loudness(samples: Float32Array): number {
  return Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length);
}
