// Makes the teammate's short sounds anew: `node scripts/teammate-sounds.ts`. They are played on felt, in one key, so that two
// of them never clash: an ask rises like a question, a file that lands comes to rest.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ROOT } from './folders.ts';

const FOLDER = join(ROOT, 'apps/desktop/app/teammate/companion/sensory/sounds');
const RATE = 24_000;

const [D4, A4, D5, FS5, B5] = [293.66, 440, 587.33, 739.99, 987.77];

interface Note {
  /** In hertz. */
  pitch: number;
  /** When it begins, in seconds. */
  at: number;
  /** How many seconds it takes until it has faded to a third. */
  rings: number;
  loud: number;
  /** Where its pitch goes to. */
  to?: number;
}

/** With each one's length in seconds, and how much breath goes with it. */
const SOUNDS: Readonly<Record<string, { sec: number; notes: Note[]; breath?: number }>> = {
  askArrived: {
    sec: 0.6,
    notes: [
      { pitch: A4, at: 0, rings: 0.11, loud: 0.15 },
      { pitch: D5, at: 0.1, rings: 0.15, loud: 0.17 },
    ],
  },
  landed: {
    sec: 0.7,
    notes: [
      { pitch: FS5, at: 0, rings: 0.1, loud: 0.12 },
      { pitch: D5, at: 0.09, rings: 0.18, loud: 0.15 },
      { pitch: D4, at: 0.09, rings: 0.16, loud: 0.1 },
    ],
  },
  found: { sec: 0.32, notes: [{ pitch: B5, at: 0, rings: 0.07, loud: 0.11 }] },
  autoSent: { sec: 0.3, notes: [{ pitch: D4, at: 0, rings: 0.06, loud: 0.16 }] },
  liftOff: {
    sec: 0.36,
    notes: [{ pitch: D4, to: A4, at: 0, rings: 0.09, loud: 0.1 }],
    breath: 0.05,
  },
};

/** Of a struck bar: how high above its pitch, how loud, and how long beside it. */
const PARTIALS = [
  [1, 1, 1],
  [2, 0.16, 0.55],
  [3.98, 0.05, 0.22],
] as const;

const RISE_SEC = 0.009;
const GLIDE_SEC = 0.12;

function soundOf({ sec, notes, breath = 0 }: (typeof SOUNDS)[string]): Float64Array {
  const samples = new Float64Array(Math.round(sec * RATE));
  for (const note of notes) addNote(samples, note);
  addBreath(samples, breath);
  return faded(inARoom(samples));
}

function addNote(samples: Float64Array, { pitch, to = pitch, at, rings, loud }: Note): void {
  let turns = 0;
  for (let n = Math.round(at * RATE); n < samples.length; n++) {
    const t = n / RATE - at;
    turns += (pitch + (to - pitch) * smooth(t / GLIDE_SEC)) / RATE;
    const level = loud * smooth(t / RISE_SEC);
    for (const [ratio, share, length] of PARTIALS) {
      samples[n]! += level * share * Math.exp(-t / (rings * length)) * Math.sin(2 * Math.PI * turns * ratio);
    }
  }
}

/** Noise without its highs, the same each time, that swells and goes. */
function addBreath(samples: Float64Array, loud: number): void {
  let seed = 7;
  let soft = 0;
  let softer = 0;
  for (let n = 0; loud && n < samples.length; n++) {
    seed = (seed * 16_807) % 2_147_483_647;
    soft += 0.12 * (seed / 1_073_741_823.5 - 1 - soft);
    softer += 0.12 * (soft - softer);
    samples[n]! += 4 * loud * softer * Math.sin((Math.PI * n) / samples.length) ** 2;
  }
}

/** Two walls nearby take off the dryness. */
function inARoom(samples: Float64Array): Float64Array {
  const heard = samples.slice();
  for (const [sec, share] of [
    [0.023, 0.16],
    [0.037, 0.11],
  ] as const) {
    const late = Math.round(sec * RATE);
    for (let n = late; n < heard.length; n++) heard[n]! += share * heard[n - late]!;
  }
  return heard;
}

/** Without a click at the end. */
function faded(samples: Float64Array): Float64Array {
  const tail = Math.round(0.08 * RATE);
  return samples.map((value, n) => value * smooth((samples.length - 1 - n) / tail));
}

/** From 0 to 1, without a corner. */
function smooth(part: number): number {
  return (1 - Math.cos(Math.PI * Math.min(1, Math.max(0, part)))) / 2;
}

/** Mono, 16 bits a sample. Unlike shorter formats it begins without a delay. */
function wavOf(samples: Float64Array): Buffer {
  const file = Buffer.alloc(44 + samples.length * 2);
  file.write('RIFF', 0, 'latin1');
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8, 'latin1');
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(RATE, 24);
  file.writeUInt32LE(RATE * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36, 'latin1');
  file.writeUInt32LE(samples.length * 2, 40);
  for (const [n, value] of samples.entries()) file.writeInt16LE(Math.round(value * 32_767), 44 + n * 2);
  return file;
}

for (const [name, sound] of Object.entries(SOUNDS)) {
  writeFileSync(join(FOLDER, `${name}.wav`), wavOf(soundOf(sound)));
}
