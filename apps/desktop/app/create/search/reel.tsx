// The sheets on which a person sees designs while theirs are looked for. Each turns through a few, with the person's own title on
// them, and comes to rest on one of those that were found.
import {
  type CSSProperties,
  type ReactNode,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { DesignKit } from '#shared/service/designs.ts';
import { useReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { dealReel, REEL_SLOTS } from '../reel/deal.ts';
import { ReelFaceView } from './face.tsx';
import { reelMountCount } from './pacing.ts';
import { Poster } from './poster.tsx';
import { advanceSheet, freshGate, freshSheet, type LandingGate, landSheet, POSTER } from './sheet.ts';

export interface ReelProps {
  faces?: readonly DesignKit[];
  landing?: readonly DesignKit[];
  title: string;
  deck: boolean;
  /** Every sheet shows what it was to land on. */
  onLanded(): void;
}

export function Reel({ faces = NONE, landing, title, deck, onLanded }: ReelProps): ReactNode {
  const dealt = useMemo(() => dealReel(faces), [faces]);
  // One gate for all sheets, made once and then changed in place: the sheets read it from their
  // timers, where a new state object would not reach them.
  const [gate] = useState(freshGate);
  const [beganAt] = useState(Date.now);
  const landed = useRef(new Set<number>());
  // The sheets begin to land in their own effects, which come later.
  useLayoutEffect(() => {
    // One entry for each dealt sheet, null where nothing was found for it: two designs for three
    // sheets give [x, y, null].
    if (landing) gate.slugs = dealt.map((_, at) => landing[at]?.slug ?? null);
  }, [gate, landing, dealt]);
  // Counts sheets by index in a set, so one that reports twice counts once. With two designs
  // found, the second sheet to land completes the reel, and the one left without a design isn't
  // waited for.
  const landedOne = (index: number) => {
    landed.current.add(index);
    if (landed.current.size === Math.min(REEL_SLOTS, landing?.length ?? 0)) onLanded();
  };
  return (
    <div className="reel-sheets" data-deck={deck || undefined}>
      {dealt.map((own, index) => (
        <Sheet
          key={index}
          index={index}
          gate={gate}
          beganAt={beganAt}
          title={title}
          deck={deck}
          faces={own}
          landing={landing?.[index] ?? null}
          onLanded={() => landedOne(index)}
        />
      ))}
    </div>
  );
}

/**
 * A constant rather than a fresh [] as the default: a new array at every render would deal the
 * reel again and restart the effects that depend on the faces.
 */
const NONE: readonly DesignKit[] = [];

interface SheetProps {
  index: number;
  gate: LandingGate;
  beganAt: number;
  title: string;
  deck: boolean;
  faces: readonly DesignKit[];
  landing: DesignKit | null;
  onLanded(): void;
}

/**
 * Keeps two kinds of state. What the timers of advanceSheet and landSheet read and write is in
 * "live", which changes without a render; what is to be seen is in view, tried and primed, which
 * those functions reach through the callbacks given to them.
 */
function Sheet({ index, gate, beganAt, title, deck, faces, landing, onLanded }: SheetProps): ReactNode {
  const box = useRef<HTMLDivElement>(null);
  const size = useSize(box);
  const isStill = useReducedMotion();
  const [live] = useState(() => freshSheet(gate));
  const [view, setView] = useState({ on: POSTER, was: '', durationMs: 0, landed: false });
  const [tried, setTried] = useState(0);
  const [primed, setPrimed] = useState<ReadonlySet<string>>(() => new Set());
  const landedNow = useRef(onLanded);
  // Reel passes a new function at every render. Through the ref the landing calls the latest one,
  // and isn't started again because of it.
  landedNow.current = onLanded;

  // Moves the face on show to "was" and puts the new one on. Showing the same face again returns
  // the old state, so "was" and the duration stay as they are and nothing is rendered.
  const show = useCallback(
    (on: string, durationMs: number) =>
      setView((now) => (now.on === on ? now : { ...now, on, was: now.on, durationMs })),
    [],
  );
  const prime = useCallback(
    (slug: string) => setPrimed((now) => (now.has(slug) ? now : new Set([...now, slug]))),
    [],
  );
  // Writes to "live" first, for the timers, and then counts for the render. A face that is both
  // ready and failed counts once: ready {a, b} and failed {b} make 2, which lets a third face be
  // prepared.
  const note = useCallback(
    (list: 'ready' | 'drawn' | 'failed') => (slug: string) => {
      live[list].add(slug);
      setTried(new Set([...live.ready, ...live.failed]).size);
    },
    [live],
  );
  const [onReady, onDrawn, onFailed] = useMemo(() => [note('ready'), note('drawn'), note('failed')], [note]);

  useEffect(() => {
    live.order = faces.map(({ slug }) => slug);
    // Only a sheet that still shows its poster jumps to the first design, without a transition. If
    // the faces change later, the one on show stays.
    if (live.cur !== POSTER || !live.order[0]) return;
    live.cur = live.order[0];
    show(live.cur, 0);
  }, [live, faces, show]);
  useEffect(() => {
    // With reduced motion no turning is begun, and the first design stays until the landing.
    if (!isStill) return advanceSheet(live, beganAt, { index, show, prime });
  }, [live, isStill, beganAt, index, show, prime]);
  // The slug and not the object is the dependency, so another object for the same design doesn't
  // start the landing anew.
  const landingSlug = landing?.slug;
  useEffect(() => {
    if (!landingSlug) return;
    return landSheet(live, landingSlug, {
      index,
      isStill,
      show,
      landed() {
        setView((now) => ({ ...now, landed: true }));
        landedNow.current();
      },
    });
  }, [live, landingSlug, index, isStill, show]);
  useEffect(() => {
    const watch = new IntersectionObserver((entries) => {
      // Several changes can arrive in one call; the last entry is the latest.
      live.onScreen = entries.at(-1)?.isIntersecting ?? true;
    });
    if (box.current) watch.observe(box.current);
    return () => watch.disconnect();
  }, [live]);

  // The landing design is added only if the sheet doesn't hold it yet, as two faces with one slug
  // would share a key. Faces a, b with landing x give a, b, x; with landing b they stay a, b.
  const shown = landing && !faces.some(({ slug }) => slug === landing.slug) ? [...faces, landing] : faces;
  const mounted = useMounted(faces, landing, primed, tried);
  return (
    <div className="reel-sheet">
      <div className="reel-paper" ref={box} style={{ '--reel-ms': `${view.durationMs}ms` } as CSSProperties}>
        {shown.length === 0 && <Poster title={title} palette={null} variant={index} />}
        {shown.map((face, at) => (
          <ReelFaceView
            key={face.slug}
            face={face}
            title={title}
            size={size}
            deck={deck}
            onReady={onReady}
            onDrawn={onDrawn}
            onFailed={onFailed}
            url={face.previewUrl}
            mount={mounted.has(face.slug)}
            state={face.slug === view.on ? 'on' : face.slug === view.was ? 'was' : 'next'}
            variant={index + at}
            landed={view.landed && face.slug === landingSlug}
          />
        ))}
      </div>
      <p>{view.landed && landing?.displayName}</p>
    </div>
  );
}

/** What is drawn stays so. Once it is known where the sheet lands, nothing else is begun. */
function useMounted(
  faces: readonly DesignKit[],
  landing: DesignKit | null,
  primed: ReadonlySet<string>,
  tried: number,
): ReadonlySet<string> {
  const mounted = useRef(new Set<string>());
  // The set only grows, because taking a slug out would throw away a page already drawn. Before
  // the landing is known, tried = 0 lets in the first face and tried = 1 the second; primed ones
  // come in whatever their place.
  if (landing) mounted.current.add(landing.slug);
  else {
    const count = reelMountCount(tried, faces.length);
    faces.forEach(({ slug }, at) => {
      if (at < count || primed.has(slug)) mounted.current.add(slug);
    });
  }
  return mounted.current;
}

function useSize(element: React.RefObject<HTMLElement | null>): { width: number; height: number } {
  const [size, setSize] = useState({ width: 0, height: 0 });
  useLayoutEffect(() => {
    const box = element.current;
    if (!box) return;
    const measure = () => setSize({ width: box.clientWidth, height: box.clientHeight });
    // Measured before the first paint. Until then the size is 0 by 0, which gives a face the scale
    // 0, and at that scale it makes no page.
    measure();
    const watch = new ResizeObserver(measure);
    watch.observe(box);
    return () => watch.disconnect();
  }, [element]);
  return size;
}
