/** The short sounds that go with motion, made on the spot. A browser that lets nothing sound yet stays silent. */
import type { MotionSound } from '#shared/motion/effects.ts';

let context: AudioContext | null = null;

export function playSound(sound: MotionSound, delayMs = 0): void {
  try {
    context ??= new AudioContext();
    if (context.state === 'suspended') void context.resume().catch(() => {});
    SOUNDS[sound](context, context.currentTime + delayMs / 1000);
  } catch {
    // The slide moves on without it.
  }
}

const SOUNDS: Record<MotionSound, (context: AudioContext, at: number) => void> = {
  whoosh(context, at) {
    const noise = context.createBufferSource();
    const buffer = context.createBuffer(1, context.sampleRate / 2, context.sampleRate);
    const samples = buffer.getChannelData(0);
    for (let i = 0; i < samples.length; i++) samples[i] = Math.random() * 2 - 1;
    noise.buffer = buffer;
    const band = context.createBiquadFilter();
    band.type = 'bandpass';
    band.frequency.setValueAtTime(400, at);
    band.frequency.exponentialRampToValueAtTime(2400, at + 0.25);
    band.frequency.exponentialRampToValueAtTime(600, at + 0.5);
    noise.connect(band).connect(fading(context, at, 0.18, 0.5, 0.2));
    noise.start(at);
  },
  pop: (context, at) => tone(context, at, 320, 0.12, 0.3, 720),
  click: (context, at) => tone(context, at, 1800, 0.03, 0.15),
  chime(context, at) {
    tone(context, at, 880, 1.1, 0.16);
    tone(context, at + 0.09, 1318.5, 1.2, 0.12);
  },
};

function tone(
  context: AudioContext,
  at: number,
  pitch: number,
  length: number,
  volume: number,
  to = pitch,
): void {
  const source = context.createOscillator();
  source.frequency.setValueAtTime(pitch, at);
  source.frequency.exponentialRampToValueAtTime(to, at + length);
  source.connect(fading(context, at, volume, length, 0.004));
  source.start(at);
  source.stop(at + length);
}

function fading(context: AudioContext, at: number, volume: number, length: number, rise: number): GainNode {
  const gain = context.createGain();
  gain.gain.setValueAtTime(0.0001, at);
  gain.gain.exponentialRampToValueAtTime(volume, at + rise);
  gain.gain.exponentialRampToValueAtTime(0.0001, at + length);
  gain.connect(context.destination);
  return gain;
}
