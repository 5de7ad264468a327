// Speaks the sample explainers anew, after their words have changed: `node scripts/speak-samples.ts`. It needs `espeak-ng`.
// Each scene gets a clip beside its script, and the script says how long that is.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { registerMp3Encoder } from '@mediabunny/mp3-encoder';
import { AudioSample, AudioSampleSource, BufferTarget, Mp3OutputFormat, Output } from 'mediabunny';
import type { ExplainerScript } from '../shared/motion/explainer/script.ts';
import type { MonoPcm } from '../shared/motion/sound/mono-pcm.ts';
import { evenLoudness, resample } from '../shared/motion/sound/resample.ts';
import { parseWav } from '../shared/motion/sound/wav.ts';
import { ROOT } from './folders.ts';

const SAMPLES = ['jet-engine', 'heart', 'heart-explainer'];
const RATE = 24_000;

registerMp3Encoder();
const work = mkdtempSync(join(tmpdir(), 'lx-samples-'));
for (const sample of SAMPLES) {
  const folder = join(ROOT, 'apps/desktop/app/public/showcase', sample);
  const script = JSON.parse(readFileSync(join(folder, 'explainer.json'), 'utf8')) as ExplainerScript;
  for (const scene of script.scenes) {
    const file = join(work, 'line.wav');
    execFileSync('espeak-ng', ['-v', 'en-us', '-s', '150', '-p', '38', '-w', file, scene.narration ?? '']);
    const spoken = trimmed(evenLoudness(resample(parseWav(readFileSync(file)), RATE)));
    scene.audio = `${scene.id}.mp3`;
    scene.audioDur = Math.round((spoken.data.length / RATE) * 100) / 100;
    writeFileSync(join(folder, scene.audio), await mp3(spoken));
  }
  writeFileSync(join(folder, 'explainer.json'), `${JSON.stringify(script, null, 1)}\n`);
}
rmSync(work, { recursive: true });

/** Without the silence at both ends. */
function trimmed({ rate, data }: MonoPcm): MonoPcm {
  const isHeard = (sample: number) => Math.abs(sample) > 0.01;
  const edge = rate * 0.03;
  const from = Math.max(0, data.findIndex(isHeard) - edge);
  return { rate, data: data.slice(from, Math.min(data.length, data.findLastIndex(isHeard) + edge)) };
}

async function mp3({ rate, data }: MonoPcm): Promise<Uint8Array> {
  const target = new BufferTarget();
  const output = new Output({ format: new Mp3OutputFormat(), target });
  const source = new AudioSampleSource({ codec: 'mp3', bitrate: 32_000 });
  output.addAudioTrack(source);
  await output.start();
  const sample = new AudioSample({ data, format: 'f32', numberOfChannels: 1, sampleRate: rate, timestamp: 0 });
  await source.add(sample);
  sample.close();
  await output.finalize();
  return new Uint8Array(target.buffer!);
}
