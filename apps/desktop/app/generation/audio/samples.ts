// The sound of a recording as the speech engine hears it, cut into pieces where it is quiet.
import { HEARING_RATE } from './hear-on-device.ts';

/** As much as the engine hears at once. */
export const LONGEST_PIECE = 28 * HEARING_RATE;
/** An hour; what comes later isn't heard. */
export const LONGEST_HEARD_SEC = 3600;
const QUIET_WITHIN_SEC = 3;

/** Mono. Fails for what is no sound. */
export async function decodeToMono16k(bytes: Uint8Array): Promise<Float32Array> {
  const context = new OfflineAudioContext(1, 1, HEARING_RATE);
  const sound = await context.decodeAudioData(new Uint8Array(bytes).buffer);
  const samples = new Float32Array(Math.min(sound.length, LONGEST_HEARD_SEC * HEARING_RATE));
  for (let channel = 0; channel < sound.numberOfChannels; channel++) {
    const heard = sound.getChannelData(channel);
    for (let at = 0; at < samples.length; at++) samples[at]! += heard[at]! / sound.numberOfChannels;
  }
  return samples;
}

/** Where each piece begins and ends. Together they are the whole. */
export function pieces(
  samples: Float32Array,
  longest = LONGEST_PIECE,
  rate = HEARING_RATE,
): [number, number][] {
  const hop = Math.round(rate / 10);
  const cut: [number, number][] = [];
  for (let start = 0; start < samples.length; ) {
    const limit = start + longest;
    const end = limit < samples.length ? quietestIn(samples, start, limit, { hop, rate }) : samples.length;
    cut.push([start, end]);
    start = end;
  }
  return cut;
}

function quietestIn(
  samples: Float32Array,
  start: number,
  limit: number,
  { hop, rate }: { hop: number; rate: number },
): number {
  let quietest = { loudness: Number.POSITIVE_INFINITY, at: limit };
  for (let at = Math.max(start + hop, limit - QUIET_WITHIN_SEC * rate); at + hop <= limit; at += hop) {
    let loudness = 0;
    for (let i = at; i < at + hop; i++) loudness += samples[i]! ** 2;
    if (loudness < quietest.loudness) quietest = { loudness, at: at + Math.round(hop / 2) };
  }
  return quietest.at;
}
