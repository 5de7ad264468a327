// Speaks the sample explainers anew, after their words have changed: `node scripts/speak-samples.ts`. It needs `espeak-ng`.
// Each scene gets a clip beside its script, and the script says how long that is.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { speakLine } from '../apps/service/motion/speak-line.ts';
import type { ExplainerScript } from '../shared/motion/explainer/script.ts';
import { ROOT } from './folders.ts';

const SAMPLES = ['jet-engine', 'heart', 'heart-explainer'];

for (const sample of SAMPLES) {
  const folder = join(ROOT, 'apps/desktop/app/public/showcase', sample);
  const script = JSON.parse(readFileSync(join(folder, 'explainer.json'), 'utf8')) as ExplainerScript;
  for (const scene of script.scenes) {
    const { bytes, seconds } = await speakLine(scene.narration ?? '', script.lang, 'warm-female');
    scene.audio = `${scene.id}.mp3`;
    scene.audioDur = seconds;
    writeFileSync(join(folder, scene.audio), bytes);
  }
  writeFileSync(join(folder, 'explainer.json'), `${JSON.stringify(script, null, 1)}\n`);
}
