// Speaks the sample explainers anew, after their words have changed: `node scripts/speak-samples.ts [SAMPLE…]`. It needs
// `espeak-ng`.
// Each scene gets a clip beside its script, and the script says how long that is.
import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { speakLine } from '../apps/service/motion/speak-line.ts';
import type { ExplainerScript } from '../shared/motion/explainer/script.ts';
import { ROOT } from './folders.ts';

const SHOWCASE = join(ROOT, 'apps/desktop/app/public/showcase');
const named = process.argv.slice(2);
const samples = named.length > 0 ? named : globSync('*/explainer.json', { cwd: SHOWCASE }).map(dirname);

for (const sample of samples) {
  const folder = join(SHOWCASE, sample);
  const script = JSON.parse(readFileSync(join(folder, 'explainer.json'), 'utf8')) as ExplainerScript;
  for (const scene of script.scenes) {
    const { bytes, seconds } = await speakLine(scene.narration ?? '', script.lang, 'warm-female');
    scene.audio = `${scene.id}.mp3`;
    scene.audioDur = seconds;
    writeFileSync(join(folder, scene.audio), bytes);
  }
  writeFileSync(join(folder, 'explainer.json'), `${JSON.stringify(script, null, 1)}\n`);
}
