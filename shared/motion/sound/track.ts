// One track of sound from many clips, each at its sample.
import type { MonoPcm } from './mono-pcm.ts';

export class TrackBuilder {
  readonly rate: number;
  readonly length: number;
  readonly #clips: { start: number; data: Float32Array }[] = [];

  constructor(rate: number, length: number) {
    this.rate = rate;
    this.length = length;
  }

  place(start: number, { rate, data }: MonoPcm): void {
    if (rate !== this.rate) throw new Error('rate mismatch');
    this.#clips.push({ start, data });
  }

  /** Clips that overlap add up; what reaches past the end is dropped. */
  build(): MonoPcm {
    const data = new Float32Array(this.length);
    for (const clip of this.#clips) {
      const end = Math.min(clip.data.length, this.length - clip.start);
      for (let at = 0; at < end; at++) data[clip.start + at]! += clip.data[at]!;
    }
    return { rate: this.rate, data };
  }
}
