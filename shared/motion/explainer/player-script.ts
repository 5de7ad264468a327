// What the player can play of an explainer that is still being made: scenes without the pictures that aren't there yet, each
// as long as it is planned.
import type { LiveDto, LiveScene } from './live-reading.ts';
import { isDiagram, modelOf } from './live-view.ts';
import type { ExplainerScene, ExplainerScript, SceneVisual } from './script.ts';
import { holdOf, leadOf } from './timing.ts';

export interface PlayerScriptOptions {
  /** Pictures that stand for films, by their scenes. */
  stills?: ReadonlyMap<string, string>;
  /** False: lines that nobody has spoken take no time. */
  narrated?: boolean;
  /** Without models. */
  flat?: boolean;
}

const LEAST_SPOKEN = 0.6;

export function playerScript(
  dto: LiveDto,
  { stills, narrated, flat = false }: PlayerScriptOptions = {},
): { script: ExplainerScript; clipSeconds: Record<number, number> } {
  const hasModels = dto.kit3d && !flat;
  const shown = new Set<string>();
  const clips: number[] = [];
  const scenes = dto.scenes.map((given, at): ExplainerScene => {
    const { film, visual: _visual, audio: _audio, audioDur: _length, _clip, ...scene } = given;
    const still = film && stills?.get(scene.id);
    const visual = visualOf(given, dto, hasModels, shown);
    if (isDiagram(given) && (visual || still)) shown.add(scene.id);
    const seconds = clipLength(dto, given, at, narrated !== false);
    if (seconds > 0) clips.push(seconds);
    return {
      ...scene,
      ...(visual ? { visual } : {}),
      ...(still ? { film: { src: still, poster: still, dur: film.dur } } : {}),
      ...(seconds > 0 ? { audio: 'live', _clip: clips.length - 1, audioDur: seconds } : {}),
    };
  });
  return {
    script: {
      v: 1,
      title: dto.title ?? '',
      lang: dto.lang ?? 'en',
      theme: dto.theme ?? 'paper',
      scenes,
      ...(hasModels ? { _kit3d: true } : {}),
    },
    clipSeconds: Object.fromEntries(clips.entries()),
  };
}

/** `shown` are the drawn pictures of the scenes before. */
function visualOf(
  scene: LiveScene,
  { drawing }: LiveDto,
  hasModels: boolean,
  shown: ReadonlySet<string>,
): SceneVisual | null {
  const { visual } = scene;
  if (!visual) return null;
  if (visual.kind === 'use') return shown.has(String(visual.ref)) ? visual : null;
  if (!isDiagram(scene)) return visual;
  const isDrawn = Boolean(visual.svg) && !drawing.includes(scene.id);
  if (!isDrawn && !(hasModels && modelOf(scene))) return null;
  const { model3d: _model, ...drawn } = visual;
  return hasModels ? visual : drawn;
}

function clipLength(
  { voiced, sec, scenes }: LiveDto,
  scene: LiveScene,
  at: number,
  isNarrated: boolean,
): number {
  const spoken = voiced.get(scene.id);
  if (spoken !== undefined) return spoken;
  const planned = sec.get(scene.id);
  if (!isNarrated || planned === undefined) return 0;
  return Math.max(LEAST_SPOKEN, planned - leadOf(at) - holdOf(scene, at === scenes.length - 1));
}
