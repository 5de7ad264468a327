// Makes an explainer before people's eyes: its scenes are written, drawn and spoken one after the other, as a reading of it
// tells at any moment.
import type { ExplainerScene } from '#shared/motion/explainer/script.ts';
import { timelineOf } from '#shared/motion/explainer/timing.ts';
import type { GenRun } from '#shared/service/generation.ts';
import type { Footage } from './explainer-files.ts';

/** A reading of a build, as it travels. */
export interface Reading {
  v: 1;
  at: number;
  brief: { length: string; voice: string; narrated: boolean; audience?: string };
  writing: boolean;
  title: string | null;
  theme: string;
  lang: string;
  scenes: ExplainerScene[];
  drawing: string[];
  voiced: Record<string, number>;
  sec: Record<string, number>;
  next: string | null;
  kit3d: boolean;
  building3d: string[];
}

type Progress = NonNullable<GenRun['progress']>;

/** Each step answers how far the run is. Nothing is taken from the footage before its turn. */
export function* scriptedBuild(
  { script }: Footage,
  brief: Reading['brief'],
  tell: (reading: Reading) => void,
): Generator<Progress> {
  const { scenes, title, theme, lang } = script;
  const planned = timelineOf(script).map(({ sc, dur }) => [sc.id, Math.round(dur * 10) / 10]);
  const hasArt = ({ visual }: ExplainerScene) => visual?.kind === 'diagram';
  const drawn = scenes.filter(hasArt);
  const spoken = brief.narrated ? scenes.filter(({ audioDur }) => audioDur) : [];
  let now: Reading = {
    v: 1,
    at: 0,
    brief,
    writing: true,
    title: null,
    theme,
    lang,
    scenes: [],
    drawing: [],
    voiced: {},
    sec: {},
    next: scenes[0]?.title ?? title,
    kit3d: drawn.some(({ visual }) => visual?.model3d),
    building3d: [],
  };
  const change = (news: Partial<Reading>) => {
    now = { ...now, ...news, at: now.at + 1 };
    tell(now);
  };

  for (const [at, scene] of scenes.entries()) {
    const { audio: _audio, audioDur: _length, ...written } = scene;
    const next = scenes[at + 1];
    change({
      title,
      scenes: [...now.scenes, hasArt(scene) ? { ...written, visual: { kind: 'diagram' } } : written],
      drawing: hasArt(scene) ? [...now.drawing, scene.id] : now.drawing,
      sec: Object.fromEntries(planned.slice(0, at + 1)),
      writing: next !== undefined,
      next: next ? (next.title ?? next.center ?? next.check?.q ?? null) : null,
    });
    yield { stage: 'script', done: at + 1, total: scenes.length };
  }
  for (const [at, scene] of drawn.entries()) {
    change({
      scenes: now.scenes.map((one) => (one.id === scene.id ? { ...one, visual: scene.visual } : one)),
      drawing: now.drawing.filter((id) => id !== scene.id),
    });
    yield { stage: 'diagrams', done: at + 1, total: drawn.length };
  }
  for (const [at, { id, audioDur }] of spoken.entries()) {
    change({ voiced: { ...now.voiced, [id]: audioDur! } });
    yield { stage: 'narration', done: at + 1, total: spoken.length };
  }
  yield { stage: 'assemble' };
}
