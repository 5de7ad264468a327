// Joins a scene's clock, camera and pointer. A scene says which beat aims at what; the rest follows from where things lie.
import { createRef, type ReactNode, type RefObject, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { isRtlLocale } from '../../../core/words/locales.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { SceneLoop } from '../../scenes/loop.ts';
import { phaseReached } from '../../scenes/loop.ts';
import type { Box } from '../../scenes/measure.ts';
import { Cursor, TapDot } from '../../scenes/pointer.tsx';
import { introCamera, type View } from '../camera.ts';
import type { IntroFeature, IntroInput, IntroKind } from '../features.ts';
import { type IntroMoment, useClock } from './clock.ts';
import type { FrameProps } from './frame.tsx';
import { useBoxes, useCamera } from './use-camera.ts';

export interface IntroSceneProps {
  kind: IntroKind;
  input: IntroInput;
  /** The window that is shown: a phone's is narrow. */
  form: FrameProps['form'];
  playing: boolean;
  reduced: boolean;
  /** Runs once the scene has been played. */
  onDone(): void;
}

const IN_PAGE = [
  'home',
  'page',
  'line',
  'blob',
  'slot',
  'slot2',
  'ask',
  'ask2',
  'pair',
  'quiz',
  'answer',
  'view',
  'console',
  'row',
  'row2',
  'go',
  'go2',
  'play',
  'send',
  'end',
] as const;
/** These stay put while the camera moves. */
const FIXED = ['canvas', 'preview', 'edit', 'at'] as const;

type InPage = (typeof IN_PAGE)[number];
type Fixed = (typeof FIXED)[number];
type Refs<Name extends string> = Readonly<Record<Name, RefObject<HTMLDivElement | null>>>;

/** From which beat on the pointer is where. */
export type Aim = readonly [beat: string, at: InPage | Exclude<Fixed, 'canvas'>];

export interface Stage extends IntroMoment {
  /** Reached, or the still picture stands. */
  has(id: string): boolean;
  at: Refs<InPage | Fixed>;
  /** So far is the page scrolled. */
  scrolled: number;
  frame: Pick<FrameProps, 'form' | 'phase' | 'snap' | 'rtl' | 'rootRef' | 'winRef' | 'scene' | 'view' | 'over'>;
}

export function useStage(
  feature: IntroFeature,
  loop: SceneLoop,
  { kind, input, form, playing, reduced, onDone }: IntroSceneProps,
  aims: readonly Aim[],
): Stage {
  const { locale } = useTranslation();
  const rtl = isRtlLocale(locale);
  const moment = useClock(loop, playing, reduced, onDone);
  const { phase, still } = moment;
  // The still picture shows how it ends.
  const beat = still ? loop.phases.at(-1)!.id : phase;
  const has = (id: string): boolean => phaseReached(loop, beat, id);

  const at = useMemo(() => refsOf([...IN_PAGE, ...FIXED]), []);
  const win = useRef<HTMLDivElement>(null);
  const [scrolled, setScrolled] = useState(0);
  const inPage = useBoxes(at.canvas, at, [beat, locale, kind], { px: scrolled, keys: IN_PAGE });
  const fixed = useBoxes(win, at, [beat, locale, kind]);
  const view = useCamera(loop, beat, feature, input, kind, inPage, inPage?.b.page?.h);

  const shots = introCamera(feature, 'mouse', kind).shots;
  const looksAt = shots.findLast((shot) => shot.target && has(shot.at))?.target;
  const isTyping = has('keyboard') && !has('card') !== (has('v-keyboard') && !has('v-card'));
  useLayoutEffect(() => {
    if (input !== 'touch' || !inPage) return;
    const seen = (inPage.h / (view?.s ?? 1)) * (isTyping ? OVER_KEYBOARD : 1);
    setScrolled((now) => scrolledTo(now, looksAt && inPage.b[looksAt], seen));
  }, [inPage, input, looksAt, isTyping, view?.s]);

  const aim = aims.findLast(([from]) => has(from))?.[1];
  const isFixed = aim !== undefined && (FIXED as readonly string[]).includes(aim);
  const canvas = fixed?.b.canvas;
  const box = aim && (isFixed ? onPage(fixed?.b[aim], canvas, view) : inPage?.b[aim as InPage]);
  const point = usePoint(box ? pointIn(box, aim === 'slot' || aim === 'slot2' || aim === 'line', rtl) : null);
  return {
    ...moment,
    has,
    at,
    scrolled,
    frame: {
      form,
      phase,
      snap: moment.snap,
      rtl,
      rootRef: at.canvas,
      winRef: win,
      scene: feature,
      view,
      over: <Hand input={input} phase={phase} {...point} />,
    },
  };
}

/** The part of the window that a phone's keyboard leaves free. */
const OVER_KEYBOARD = 0.62;
const ROOM_PX = 14;

/** The least scrolling that shows the box; of one that is too tall, its end. */
function scrolledTo(now: number, box: Box | null | undefined, seen: number): number {
  if (!box) return now;
  const below = Math.ceil(box.y + box.h + ROOM_PX - seen);
  if (below > 0) return now + below;
  const above = Math.ceil(ROOM_PX - box.y);
  return above > 0 && below + above <= 0 ? Math.max(0, now - above) : now;
}

/** Where something that stays put lies, as the camera's layer counts. */
function onPage(box: Box | null | undefined, canvas: Box | null | undefined, view: View | null): Box | null {
  if (!box || !canvas) return null;
  const { s, x, y } = view ?? { s: 1, x: 0, y: 0 };
  return { x: (box.x - canvas.x - x) / s, y: (box.y - canvas.y - y) / s, w: box.w / s, h: box.h / s };
}

/** In the middle; in a line, near its beginning. */
function pointIn({ x, y, w, h }: Box, isLine: boolean, rtl: boolean): { x: number; y: number } {
  const across = isLine ? 0.12 : 0.5;
  return { x: x + w * (rtl ? 1 - across : across), y: y + h * 0.55 };
}

/** What is gone from the page leaves the pointer where it was. */
function usePoint(now: { x: number; y: number } | null): { x: number; y: number } {
  const last = useRef({ x: 0, y: 0 });
  if (now) last.current = now;
  return last.current;
}

/** While letters come and afterwards, nobody needs to see it. */
const AT_REST = /^(?:idle|rest|still|caret)$|type|ghost|blob|key|accepted/;

function Hand({ input, phase, ...at }: { input: IntroInput; phase: string; x: number; y: number }): ReactNode {
  const isPressing = /^(?:v-)?press/.test(phase);
  if (input === 'touch') {
    return <TapDot {...at} pressed={isPressing} visible={isPressing || /^(?:v-)?aim/.test(phase)} />;
  }
  return (
    <Cursor
      {...at}
      face="arrow"
      pressed={isPressing && !phase.endsWith('press-at')}
      visible={!AT_REST.test(phase)}
    />
  );
}

function refsOf<Name extends string>(names: readonly Name[]): Refs<Name> {
  return Object.fromEntries(names.map((name) => [name, createRef<HTMLDivElement>()])) as Refs<Name>;
}
