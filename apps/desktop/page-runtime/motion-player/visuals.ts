// The pictures of scenes. A drawing is cleaned before it is shown, and nothing in one runs or loads anything.
import { cleanArtSvg, cleanIconBody } from '#shared/motion/dom/clean-pieces.ts';
import type { ExplainerScene, ExplainerScript, SceneModel } from '#shared/motion/explainer/script.ts';
import { paletteOf } from '#shared/motion/explainer/themes.ts';
import { cueAt, type SceneTime } from '#shared/motion/explainer/timing.ts';
import { listIn } from '#shared/values/given.ts';
import { drawing, make, textOf } from './elements.ts';
import { type ModelView, modelView } from './model.ts';
import type { Part } from './parts.ts';

/**
 * `parts` are timed from the start of the scene. A model or a video needs more than styles, so the
 * player handles those by themselves.
 */
export interface Picture {
  el: HTMLElement;
  parts: Part[];
  /** Drawn anew for each moment, on the player's canvas where this element stands. */
  model?: { box: HTMLElement; view: ModelView; at: number };
  /**
   * The player sets its place and starts and pauses it along with the film.
   */
  video?: HTMLVideoElement;
}

export interface PictureOptions {
  /** Where relative files are read from. */
  base: string;
}

/**
 * Takes the first kind that applies: film, model, drawing, icon, list. A model that can't be built
 * falls back to the drawing, but a drawing that can't be used gives no picture at all. Labels go
 * only with models and drawings.
 */
export function pictureOf(script: ExplainerScript, time: SceneTime, options: PictureOptions): Picture | null {
  const { sc } = time;
  if (sc.film) return filmOf(sc.film, options.base);
  const { visual } = sc;
  if (!visual) return null;
  // A cue at 0 is kept; only a missing one gives 0.25.
  const at = cueAt(time, visual.cue) ?? 0.25;
  const source = drawnIn(script, sc);
  if (source?.visual?.model3d && script._kit3d) {
    const model = modelPicture(source.visual.model3d, time, script.theme, at);
    if (model) return withLabels(model, time);
  }
  if (source?.visual?.svg) {
    const diagram = diagramOf(source.visual.svg, at);
    return diagram && withLabels(diagram, time);
  }
  if (visual.kind === 'icon') return iconOf(visual.icon, at);
  return listIn(visual.items).length ? itemsOf(time) : null;
}

/** The drawing of an icon by its name; null for one that there isn't. */
export function iconDrawing(icon: unknown): SVGSVGElement | null {
  const icons = (window as { LXMotionIcons?: Record<string, string> }).LXMotionIcons ?? {};
  // Only the table's own names count, so "toString" doesn't fetch an inherited function. What
  // isn't in the table goes to the cleaner as it was given.
  const known = typeof icon === 'string' && Object.hasOwn(icons, icon) ? icons[icon] : icon;
  const body = cleanIconBody(known);
  return body === null ? null : drawing(`<svg viewBox="0 0 24 24" aria-hidden="true">${body}</svg>`);
}

/** The scene whose picture this one shows: its own, or the one that it uses. */
function drawnIn({ scenes }: ExplainerScript, scene: ExplainerScene): ExplainerScene | undefined {
  let shown: ExplainerScene | undefined = scene;
  // A reference may lead to a scene that itself refers on. Sixteen steps end a circle: two scenes
  // that name each other give undefined, as does an id that no scene has.
  for (let step = 0; shown?.visual?.kind === 'use' && step < 16; step++) {
    const ref: string | undefined = shown.visual.ref;
    shown = scenes.find(({ id }) => id === ref);
  }
  return shown?.visual?.kind === 'use' ? undefined : shown;
}

function diagramOf(svg: string, at: number): Picture | null {
  const art = drawing(cleanArtSvg(svg) ?? '');
  if (!art) return null;
  art.setAttribute('aria-hidden', 'true');
  // Only groups at the top level come in one by one. With fewer than two of them the drawing grows
  // in as a whole.
  const pieces = [...art.children].filter((piece): piece is SVGElement => piece instanceof SVGGElement);
  const parts: Part[] =
    pieces.length > 1
      ? pieces
          .slice(0, 24)
          .map((el, index) => ({ el, at: at + index * Math.min(0.22, 1.8 / pieces.length), how: 'fade' }))
      : [{ el: art, at, how: 'grow' }];
  return { el: make('div', 'lxm-art', art), parts };
}

function modelPicture(model: SceneModel, time: SceneTime, theme: string, at: number): Picture | null {
  const view = modelView(model, time.sc.id, time, paletteOf(theme).colors);
  if (!view) return null;
  const box = make('div', 'lxm-model');
  // The box is empty and only holds the place. It has no parts because the canvas fades the model
  // in from `at`.
  return { el: box, parts: [], model: { box, view, at } };
}

function iconOf(icon: unknown, at: number): Picture | null {
  const art = iconDrawing(icon);
  if (!art) return null;
  const strokes = [...art.children].map((el, index): Part => {
    // Makes each stroke count as 1 long, whatever its real length, which is what the dash of 1 in
    // `drawPart` needs to cover it whole.
    el.setAttribute('pathLength', '1');
    return { el: el as SVGElement, at: at + 0.2 + index * 0.12, how: 'drawn' };
  });
  const el = make('div', 'lxm-icon', art);
  return { el, parts: [{ el, at, how: 'grow' }, ...strokes] };
}

/**
 * Shows eight items at most. `Object(raw)` lets a plain string or null be read for fields without
 * throwing.
 */
function itemsOf(time: SceneTime): Picture {
  const items = listIn(time.sc.visual?.items).slice(0, 8);
  const parts: Part[] = [];
  const el = make('ul', 'lxm-items');
  for (const [index, raw] of items.entries()) {
    const { icon, cue } = Object(raw) as { icon?: unknown; cue?: unknown };
    const art = iconDrawing(icon);
    const item = make('li', '', ...(art ? [art] : []), make('span', '', textOf(raw)));
    // Without cues, three items over 6 seconds of speech come at 0.4, 1.9 and 3.4.
    parts.push({ el: item, at: cueAt(time, cue) ?? 0.4 + spread(index, items.length, time), how: 'grow' });
    el.append(item);
  }
  el.dataset.count = String(items.length);
  return { el, parts };
}

function filmOf({ src, poster }: NonNullable<ExplainerScene['film']>, base: string): Picture | null {
  const address = mediaAddress(src, base);
  if (!address) return null;
  const video = document.createElement('video');
  video.src = address;
  // Browsers let a muted video start without a click, and it can't talk over the narration.
  video.muted = video.playsInline = true;
  video.preload = 'auto';
  const picture = poster && mediaAddress(poster, base);
  if (picture) video.poster = picture;
  const el = make('div', 'lxm-film', video);
  return { el, parts: [{ el, at: 0.15, how: 'fade' }], video };
}

/** What the narration names while a picture stands: chips beneath it. */
function withLabels(picture: Picture, time: SceneTime): Picture {
  // A label without any text is dropped here, so it takes up no turn in the spacing.
  const labels = listIn(time.sc.beats).filter(
    (beat) => (Object(beat) as { do?: unknown }).do === 'label' && textOf(beat),
  );
  if (!labels.length) return picture;
  const row = make('ul', 'lxm-labels');
  const parts = labels.slice(0, 6).map((beat, index): Part => {
    const chip = make('li', '', textOf(beat));
    row.append(chip);
    const at = cueAt(time, (beat as { cue?: unknown }).cue) ?? 0.8 + spread(index, labels.length, time);
    return { el: chip, at, how: 'rise' };
  });
  // The copy keeps `model` and `video`. The model's box now sits inside the new element, where the
  // player still finds its place.
  return { ...picture, el: make('div', 'lxm-labelled', picture.el, row), parts: [...picture.parts, ...parts] };
}

/** Without cues, things come evenly while the scene is spoken. */
export function spread(index: number, count: number, { speech }: Pick<SceneTime, 'speech'>): number {
  // Things stand at most 1.6 seconds apart and begin within the first three quarters of the
  // speech. Without speech they all come at once.
  return (index * Math.min(speech * 0.75, count * 1.6)) / Math.max(1, count);
}

/** Only what the page's own folder or the web serves; nothing that runs. */
export function mediaAddress(reference: string, base: string): string | null {
  // Data addresses pass only as sound, film or picture. Other kinds go on to the check below and
  // fail there, as `javascript:` does, since their protocol isn't http or https.
  if (/^(?:blob:|data:(?:audio|video|image)\/)/i.test(reference)) return reference;
  // The base may itself be relative, so it is resolved against the document first.
  const from = new URL(base || '.', document.baseURI);
  const url = URL.canParse(reference, from) ? new URL(reference, from) : null;
  return url && /^https?:$/.test(url.protocol) ? url.href : null;
}
