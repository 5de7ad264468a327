// The short sounds that go with motion. A browser that lets nothing sound yet stays silent.
import type { MotionSound } from '#shared/motion/effects.ts';
import { motionSoundSamples } from '#shared/motion/sound/motion-sounds.ts';
import { MOTION_SOUND_RATE } from '#shared/motion/sound/wav.ts';

let context: AudioContext | null = null;
const buffers = new Map<MotionSound, AudioBuffer>();

export function playSound(sound: MotionSound, delayMs = 0): void {
  try {
    context ??= new AudioContext();
    // The clock of a suspended context stands still, so a sound's delay only starts to count once
    // the context runs. A refused resume is ignored.
    if (context.state === 'suspended') void context.resume().catch(() => {});
    // A source can be started only once, so each call makes a new one; the buffer behind it is
    // shared.
    const source = context.createBufferSource();
    source.buffer = bufferOf(sound, context);
    const volume = context.createGain();
    volume.gain.value = 0.35;
    source.connect(volume).connect(context.destination);
    // The context counts in seconds: a delay of 250 becomes 0.25 from now.
    source.start(context.currentTime + delayMs / 1000);
  } catch {
    // The slide moves on without it.
  }
}

function bufferOf(sound: MotionSound, audio: AudioContext): AudioBuffer {
  const known = buffers.get(sound);
  if (known) return known;
  const samples = motionSoundSamples(sound);
  const buffer = audio.createBuffer(1, samples.length, MOTION_SOUND_RATE);
  buffer.copyToChannel(samples, 0);
  buffers.set(sound, buffer);
  return buffer;
}
