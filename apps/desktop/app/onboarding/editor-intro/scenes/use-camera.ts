// Lets the camera go on from where it is while its scene goes on.
import { type RefObject, useMemo, useRef } from 'react';
import { phaseReached, type SceneLoop } from '../../scenes/loop.ts';
import { type Box, boxWithin, useMeasure } from '../../scenes/measure.ts';
import { followCamera, introCamera, type ShotTarget, type View } from '../camera.ts';
import type { IntroFeature, IntroInput, IntroKind } from '../features.ts';

export type Part = ShotTarget | 'home';

export interface Geometry<Name extends string = string> {
  /** Of the canvas. */
  w: number;
  h: number;
  b: Partial<Record<Name, Box | null>>;
}

export interface Scroll<Name extends string> {
  px: number;
  /** What lies in the scrolled area. */
  keys: readonly Name[];
}

/** Where the named elements lie in the canvas, before any zoom. */
export function useBoxes<Name extends string>(
  root: RefObject<HTMLElement | null>,
  elements: Readonly<Record<Name, RefObject<HTMLElement | null>>>,
  inputs: readonly unknown[],
  scroll: Scroll<Name> | null = null,
): Geometry<Name> | null {
  const px = scroll?.px ?? 0;
  return useMeasure(root, () => {
    const canvas = root.current;
    if (!canvas) return null;
    const b: Geometry<Name>['b'] = {};
    for (const name of Object.keys(elements) as Name[]) {
      const box = boxWithin(elements[name].current, canvas);
      b[name] = box && px && scroll?.keys.includes(name) ? { ...box, y: box.y - px } : box;
    }
    return { w: canvas.offsetWidth, h: canvas.offsetHeight, b };
  }, [...inputs, px]);
}

interface Memory {
  shot: number;
  w: number;
  h: number;
  contentHeight: number;
  view: View;
}

/** Null until the scene is measured. Who starts over, or has another size, gets a view that is worked out afresh. */
export function useCamera(
  loop: SceneLoop,
  phase: string,
  feature: IntroFeature,
  input: IntroInput,
  kind: IntroKind,
  geometry: Geometry<Part> | null,
  contentHeight?: number,
): View | null {
  const camera = useMemo(() => introCamera(feature, input, kind), [feature, input, kind]);
  const memory = useRef<Memory | null>(null);
  if (!geometry) return null;
  const { w, h, b } = geometry;
  const reached = camera.shots.filter(({ at }) => phaseReached(loop, phase, at));
  const boxes = reached.map(({ target }) => target && b[target]);
  const shot = reached.length - 1;
  const last = memory.current;
  const goesOn = last !== null && shot > 0 && last.shot <= shot && last.w === w && last.h === h;
  const height = Math.max(contentHeight ?? h, goesOn ? last.contentHeight : 0);
  const view = goesOn
    ? followCamera(w, h, camera.zoom, null, boxes.slice(Math.max(0, last.shot)), height, last.view)
    : followCamera(w, h, camera.zoom, b.home, boxes, height);
  memory.current = { shot, w, h, contentHeight: height, view };
  return view;
}
