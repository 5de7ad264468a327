// The data of an explainer within its page.
import { createHash } from 'node:crypto';
import { narrationHash } from '#shared/motion/explainer/narration-hash.ts';
import type { ExplainerScene, ExplainerScript } from '#shared/motion/explainer/script.ts';

/** What was recorded of a scene, and for which words. */
export interface SceneClip {
  for: string;
  src: string;
  dur: number;
}

export type RecordedScene = ExplainerScene & { clips?: SceneClip };

export interface ExplainerRecord extends Omit<ExplainerScript, 'scenes'> {
  scenes: RecordedScene[];
}

/** Within it, "<" is written as an escape. */
const RECORD = /(<script type="application\/json" data-lxm-data(?:="")?>)([^<]*)(<\/script>)/;
const ROOT = /<main\b[^<>]*\bdata-lxm-root/;
const ROOT_END = '</main>';

/** Null for a page that is no explainer. */
export function recordIn(html: string): ExplainerRecord | null {
  if (!html.includes('data-lxm-root')) return null;
  try {
    const data = JSON.parse(RECORD.exec(html)?.[2] ?? 'null') as ExplainerRecord | null;
    return Array.isArray(data?.scenes) ? data : null;
  } catch {
    return null;
  }
}

/**
 * The file of a spoken line, beside its page. Another voice has a file of its own: whoever goes back to the first one finds it,
 * and what a window has heard before isn't played for the other.
 */
export function clipFile(id: string, narration: string, voice: string): string {
  return `media/${id}-${narrationHash(`${voice} ${narration}`)}.mp3`;
}

/** As it plays: a clip belongs to the words that it says. */
export function scriptOf({ scenes, ...about }: ExplainerRecord): ExplainerScript {
  const played = scenes.map(({ clips, ...scene }): ExplainerScene => {
    const fits = clips && clips.for === narrationHash(scene.narration ?? '');
    return fits ? { ...scene, audio: clips.src, audioDur: clips.dur } : scene;
  });
  return { ...about, scenes: played };
}

export function withRecord(html: string, record: ExplainerRecord): string {
  const text = JSON.stringify(record).replaceAll('<', '\\u003c');
  return html.replace(RECORD, (_, before: string, _old, after: string) => before + text + after);
}

/** Who speaks. */
export function voiceOf(html: string): string {
  return /data-lxm-voice="([^"]*)"/.exec(html)?.[1] ?? '';
}

/**
 * The page with these recordings, by their scenes' ids. One whose words have changed since it was made is left out, and all are
 * when another voice was chosen meanwhile.
 */
export function withClips(
  html: string,
  clips: ReadonlyMap<string, SceneClip>,
  voice: string,
): { html: string; spoken: string[] } {
  const record = voiceOf(html) === voice ? recordIn(html) : null;
  const fitting = (record?.scenes ?? []).filter(
    ({ id, narration }) => clips.get(id)?.for === narrationHash(narration ?? ''),
  );
  for (const scene of fitting) scene.clips = clips.get(scene.id)!;
  return { html: record ? withRecord(html, record) : html, spoken: fitting.map(({ id }) => id) };
}

/** Names a version of an explainer. The marks that editing leaves in a page make no other version. */
export function keyOf(html: string): string {
  const [start, end] = [html.search(ROOT), html.lastIndexOf(ROOT_END)];
  const root = start !== -1 && end > start ? html.slice(start, end + ROOT_END.length) : html;
  const explainer = root.replace(/ data-(?:lumivex|veskarune)-ele-id="[^"]*"/g, '');
  return createHash('sha256').update(explainer).digest('hex').slice(0, 8);
}
