// The explainers that come with the app, to show people what one is. They are in English, with a recorded voice.
import type { ExplainerScene, ExplainerScript, ScriptPath } from '#shared/motion/explainer/script.ts';
import { MOTION_MILESTONES } from '#shared/telemetry/motion-play.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { Translate } from '../../core/words/translate.ts';

/** These show how the program is used. */
export const GUIDE_IDS = ['guide-document', 'guide-slides', 'guide-sheets', 'guide-together'] as const;
export const SAMPLE_IDS = ['jet-engine', 'heart', 'heart-explainer', ...GUIDE_IDS] as const;
/** The scene, from 0, whose picture stands for a sample that doesn't play. */
export const VIDEO_SAMPLE_STILL_SCENE = 0;

const log = createLogger('motion');
const loaded = new Map<string, Promise<ExplainerScript>>();

/** Everybody gets the same one: `sampleScript` makes a copy to play. */
export function loadSampleScript(id: string = 'jet-engine'): Promise<ExplainerScript> {
  const known = loaded.get(id);
  if (known) return known;
  const script = read(id).catch((error) => {
    loaded.delete(id);
    log.warn('[motion-runtime] the sample did not load', { id, error: String(error).slice(0, 120) });
    throw error;
  });
  loaded.set(id, script);
  return script;
}

/** Its clips lie beside it. */
export function sampleAudioBase(id: string): string {
  const folder = SAMPLE_IDS.find((known) => known === id) ?? 'heart-explainer';
  return new URL(`/showcase/${folder}/`, location.origin).href;
}

export interface SampleOptions {
  /** As it was written, and with its cues. */
  english: boolean;
  t: Translate;
  lang: string;
  withAudio: boolean;
  /** Under which its texts are translated. */
  id?: string;
}

/** A copy of a sample in the person's language, as far as it has been translated. */
export function sampleScript(
  sample: ExplainerScript,
  { english, t, lang, withAudio, id = 'jet-engine' }: SampleOptions,
): ExplainerScript {
  const script = JSON.parse(JSON.stringify(sample)) as ExplainerScript;
  if (!english) {
    for (const [path, key] of sampleTexts(script, id)) {
      const text = t(key);
      if (text && text !== key) writePath(script, path, text);
    }
    script.scenes.forEach(dropCues);
  }
  if (!withAudio) for (const scene of script.scenes) delete scene.audio;
  return Object.assign(script, { lang: english ? 'en' : lang, _kit3d: true });
}

/** Only over a text that is there; false where there is none. */
export function writePath(target: object, path: ScriptPath, value: unknown): boolean {
  const keys = path.split('.');
  const last = keys.pop()!;
  let holder: unknown = target;
  for (const key of keys) holder = ownOf(holder, key);
  if (typeof ownOf(holder, last) !== 'string') return false;
  (holder as Record<string, unknown>)[last] = value;
  return true;
}

/** A translated line no longer says the words that its cues wait for. */
export function dropCues({ beats, points, visual }: ExplainerScene): void {
  const { items, model3d } = visual ?? {};
  const views = Object.values(model3d?.scenes ?? {});
  const steps = views.flatMap(({ shots, motions }) => [shots, motions]);
  const lists: (readonly unknown[] | undefined)[] = [beats, points, items, ...steps, [visual]];
  for (const cued of lists.flatMap((list) => list ?? [])) {
    if (cued && typeof cued === 'object') delete (cued as { cue?: string }).cue;
  }
}

/** The milestone that this played percentage has reached; null before the first. */
export function examplePlayMilestone(pct: unknown): number | null {
  return (
    MOTION_MILESTONES.findLast((milestone) => milestone > 0 && typeof pct === 'number' && pct >= milestone) ??
    null
  );
}

const TEXT_FIELDS = new Set([
  ...['title', 'kicker', 'narration', 'text', 'q', 'center', 'date', 'note', 'label', 'right', 'wrong'],
  ...['points', 'options', 'items', 'beats', 'left', 'check', 'visual'],
]);

/** Each text that people read or hear, and the key of its translation. */
function sampleTexts(script: ExplainerScript, id: string): [ScriptPath, string][] {
  const paths: ScriptPath[] = ['title'];
  const collect = (value: unknown, path: ScriptPath): void => {
    if (typeof value === 'string') paths.push(path);
    else if (value && typeof value === 'object')
      for (const [key, inner] of Object.entries(value))
        if (Array.isArray(value) || TEXT_FIELDS.has(key)) collect(inner, `${path}.${key}`);
  };
  for (const [at, scene] of script.scenes.entries()) collect(scene, `scenes.${at}`);
  return paths.map((path) => [path, `motionSample.${id}.${path}`]);
}

function ownOf(holder: unknown, key: string): unknown {
  const isHolder = holder !== null && typeof holder === 'object' && Object.hasOwn(holder, key);
  return isHolder ? (holder as Record<string, unknown>)[key] : undefined;
}

async function read(id: string): Promise<ExplainerScript> {
  const response = await fetch(`${sampleAudioBase(id)}explainer.json`, { credentials: 'same-origin' });
  if (!response.ok) throw new Error(`sample ${response.status}`);
  if (/text\/html/i.test(response.headers.get('content-type') ?? ''))
    throw new Error('sample answered with a page, not the script (a site gate?)');
  const script = (await response.json()) as ExplainerScript | null;
  if (!Array.isArray(script?.scenes) || script.scenes.length === 0) throw new Error('sample has no scenes');
  return script;
}
