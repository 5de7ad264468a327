// The explainers that the sample workspaces begin with, and a page with the film of an older version of one.
import { parentOf } from '#shared/files/drive-path.ts';
import { sampleFootage, saveExplainer } from '../ai/explainers/explainer-files.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { slugOf } from './placed-copies.ts';

const OWNER = 'harbour';
const FOLDER = 'Videos';
/**
 * Stands both in the names of the film's files and in the figure's key attribute, so the two must
 * stay the same. Pruning finds copies by this key between dots.
 */
const OLD_KEY = '3f1c09ad';

/** Nothing happens in a workspace that people have used already. */
export async function addSampleExplainers(workspaces: readonly Workspace[]): Promise<void> {
  // Both conditions must hold: a workspace with this slug that isn't new is left as it is.
  const workspace = workspaces.find(({ slug, isNew }) => slug === OWNER && isNew);
  if (!workspace) return;
  const { store } = workspace;
  const settings = { narrated: true, voice: 'warm-female' };
  const heart = await sampleFootage('heart');
  // The folder has to exist before its key is asked for, since both explainers are saved under
  // that key.
  await store.createFolder('', FOLDER);
  const folder = store.keyOf(FOLDER);
  await saveExplainer(workspace, folder, await sampleFootage('jet-engine'), settings);
  // What comes back is written into the page below as the explainer its figure belongs to, so this
  // save has to come before the page.
  const explainer = await saveExplainer(workspace, folder, heart, settings);
  const page = `${FOLDER}/First aid/index.html`;
  // Relative to the page, in the same form that placed copies have. The store needs the page's
  // folder in front of it, while the page's own src and poster use it as it is.
  const film = `media/${slugOf(heart.script.title)}.${OLD_KEY}`;
  await store.write(`${parentOf(page)}/${film}.landscape.mp4`, await heart.read('beat.mp4'));
  await store.write(`${parentOf(page)}/${film}.poster.jpg`, await heart.read('beat.jpg'));
  await store.write(page, firstAid(explainer, film, heart.script.title));
}

function firstAid(explainer: string, film: string, title: string): string {
  return `<!doctype html>
<html lang="en">
<head><meta charset="utf-8"><title>First aid</title>
<style>body{max-width:720px;margin:48px auto;padding:0 20px;font:17px/1.6 Inter,system-ui,sans-serif}</style></head>
<body>
<h1>First aid</h1>
<p>Before you learn to press on a chest, see what you do the work of.</p>
<figure class="lx-motion-embed" data-lx-motion-page="${explainer}" data-lx-motion-key="${OLD_KEY}" style="margin:1.5em 0"><video controls="" playsinline="" preload="metadata" poster="${film}.poster.jpg" src="${film}.landscape.mp4" style="display:block;width:100%;height:auto;aspect-ratio:16/9;border-radius:12px;background:#0b0f14"></video><figcaption>${title}</figcaption></figure>
<p>Press hard and fast in the middle of the chest, about a hundred times a minute.</p>
</body>
</html>
`;
}
