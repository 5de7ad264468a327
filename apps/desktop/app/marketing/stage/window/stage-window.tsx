// The mock window of the app at one phase of a demo. It is drawn at its own size and scaled to the place that it gets; a
// narrow place gets a smaller window, so that its words stay large enough to read.
import { type ReactNode, useMemo, useRef } from 'react';
import { isRtlLocale } from '../../../core/words/locales.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { boxWithin, useMeasure } from '../../../onboarding/scenes/measure.ts';
import { Cursor } from '../../../onboarding/scenes/pointer.tsx';
import { stageStateAt } from '../state.ts';
import type { StageDemo, StageState } from '../steps.ts';
import { clamped, type StageTimeline, stageChapterAt } from '../timeline.ts';
import { useStageUi } from '../view/stage-ui.ts';
import { ChatScene } from './chat-scene.tsx';
import { EditorScene } from './editor-scene.tsx';
import { FilesScene } from './files-scene.tsx';
import { Phone } from './phone.tsx';
import { ResponsesScene } from './responses-scene.tsx';
import './window.css';
import './page.css';

export const [W, H, NARROW_W] = [1440, 900, 760];
/** In a narrow place, the window is this much larger than the place, and never smaller than `LEAST_W`. */
const NARROW_SCALE = 1.15;
const LEAST_W = 480;
/** Below this, what floats over the page would hide its words. */
const SMALL_PLACE = 560;

export interface StageWindowProps {
  demo: StageDemo;
  tl: StageTimeline;
  phase: number;
  /** Says below the window what happens. */
  caption?: boolean;
}

export function StageWindow({ demo, tl, phase, caption }: StageWindowProps): ReactNode {
  const { t } = useTranslation();
  const { lang } = useStageUi();
  const place = useRef<HTMLDivElement>(null);
  const size = useMeasure(place, () => sizeOf(place.current), []);
  const st = useMemo(() => stageStateAt(demo, tl, phase), [demo, tl, phase]);
  const isPressed = demo.steps[tl.phases[clamped(phase, tl.phases.length)]?.step ?? 0]?.click ?? false;
  const said = demo.caps[stageChapterAt(demo, tl, phase)];
  return (
    <div className="stg" lang={lang.locale} dir={isRtlLocale(lang.locale) ? 'rtl' : 'ltr'}>
      <div ref={place} className="stg-place" aria-hidden="true">
        {size && <Inside {...{ t, st, demo, size, isPressed }} />}
      </div>
      {caption && (
        <p key={said} className="stg-said">
          {said}
        </p>
      )}
    </div>
  );
}

interface Size {
  width: number;
  height: number;
  scale: number;
  narrow?: 'some' | 'small';
}

function sizeOf(place: HTMLElement | null): Size | null {
  if (!place?.clientWidth) return null;
  const { clientWidth, clientHeight } = place;
  if (clientWidth >= NARROW_W) return { width: W, height: H, scale: clientWidth / W };
  const width = Math.max(LEAST_W, Math.round(clientWidth * NARROW_SCALE));
  const scale = clientWidth / width;
  const narrow = clientWidth < SMALL_PLACE ? 'small' : 'some';
  return { width, height: Math.round(clientHeight / scale), scale, narrow };
}

interface InsideProps {
  t: ReturnType<typeof useTranslation>['t'];
  st: StageState;
  demo: StageDemo;
  size: Size;
  isPressed: boolean;
}

function Inside({ t, st, demo, size, isPressed }: InsideProps): ReactNode {
  const root = useRef<HTMLDivElement>(null);
  const flow = useRef<HTMLDivElement>(null);
  const { width, height, scale, narrow } = size;
  const last = useRef<Aim>({ x: width / 2, y: height / 2, scroll: 0 });
  // The same one while nothing has moved: then nothing is drawn again.
  const look = (): Aim => {
    const now = aimOf(root.current, flow.current, st, last.current);
    const { x, y, scroll } = last.current;
    if (now.x !== x || now.y !== y || now.scroll !== scroll) last.current = now;
    return last.current;
  };
  const aim = useMeasure(root, look, [st, size]) ?? last.current;
  return (
    <div className="stg-cam" data-cam={st.cam} data-narrow={narrow}>
      <div ref={root} className="stg-win" data-narrow={narrow} style={{ width, height, scale }}>
        {st.scene === 'files' && <FilesScene t={t} st={st} demo={demo} />}
        {st.scene === 'chat' && <ChatScene t={t} st={st} demo={demo} />}
        {st.scene === 'editor' && <EditorScene {...{ t, st, demo, flow }} scroll={aim.scroll} />}
        {st.scene === 'responses' && <ResponsesScene t={t} st={st} />}
        {st.phone && <Phone t={t} st={st} demo={demo} />}
        <Cursor x={aim.x} y={aim.y} face="arrow" pressed={isPressed} visible={st.cursor !== null} />
      </div>
    </div>
  );
}

interface Aim {
  x: number;
  y: number;
  /** How far the page is scrolled. */
  scroll: number;
}

/** Where the pointer goes, with the block in view that the demo is about. Without a target it stays where it was. */
function aimOf(root: HTMLElement | null, flow: HTMLElement | null, st: StageState, last: Aim): Aim {
  const named = (name: string, value: string | null): HTMLElement | null =>
    value ? (root?.querySelector<HTMLElement>(`[${name}="${CSS.escape(value)}"]`) ?? null) : null;
  const looked = st.at ? root?.querySelector<HTMLElement>('.stg-at') : named('data-block', st.focus);
  const scroll = flow ? scrollTo(looked ?? null, flow) : 0;
  const target = named('data-at', st.cursor);
  const box = boxWithin(target, root);
  if (!box) return { ...last, scroll };
  const moved = flow?.contains(target) ? scroll : 0;
  return { x: box.x + box.w * 0.6, y: box.y + box.h * 0.6 - moved, scroll };
}

/** As far as it takes to have the block in the middle. */
function scrollTo(block: HTMLElement | null, flow: HTMLElement): number {
  const box = boxWithin(block, flow);
  const height = flow.parentElement!.clientHeight;
  const furthest = Math.max(0, flow.offsetHeight - height);
  return box ? Math.max(0, Math.min(box.y + box.h / 2 - height / 2, furthest)) : 0;
}
