// The end of the first run on a computer: a box with everything that was understood of the person's files. They type what
// they remember, and the file comes out of it.
import { Search } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { Button } from '../../../../core/kit/controls/button.tsx';
import '../../../../core/kit/dialogs/dialogs.css';
import { createLogger } from '../../../../core/log/logger.ts';
import { formatNumber } from '../../../../core/words/figures.ts';
import { OnScreen } from '../../../on-screen.tsx';
import { useSheetFocus } from '../../../settings/sheets/sheet-focus.ts';
import type { Ot } from '../../words.ts';
import { type FirstBoxHit, tabbed, tabKey } from '../deck.ts';
import type { Rect } from '../stage/geometry.ts';
import type { BoxTier, StageOptions } from '../stage/stage-parts.ts';
import { buildHero, type HeroContent } from './build-hero.ts';
import { wordOf } from './excerpt.ts';
import type { BoxMine, FeedMatch } from './feed.ts';
import './first-box.css';
import { hapticsHere } from './haptics.ts';
import { HeroView } from './hero-view.tsx';
import { hints } from './hints.ts';
import { accessLine, type Line, matchLine, readingLine } from './lines.ts';
import { ResultPlayer } from './result-player.ts';
import { useBoxKeys } from './use-box-keys.ts';
import { useSearch } from './use-search.ts';
import { type ElementRefs, useStage } from './use-stage.ts';
import { useUnderstood } from './use-understood.ts';

export interface FirstBoxProps {
  mine: BoxMine;
  ot: Ot;
  locale: string;
  /** Where the closed box stands at first; in the middle without it. */
  lid?: Rect | null;
  rtl?: boolean;
  /** For whoever looks at one of them; this device's otherwise. */
  tier?: BoxTier;
  canAddDevices: boolean;
  /** "devices" leads on to adding one. */
  onDone(then?: 'devices'): void;
}

const MOST_TABS = 6;
/** The closed box is seen first. */
const OPENS_AFTER_MS = 500;
const log = createLogger('first-box');

export function FirstBox(props: FirstBoxProps): ReactNode {
  return (
    <OnScreen>
      <Box {...props} />
    </OnScreen>
  );
}

function Box({
  mine,
  ot,
  locale,
  lid,
  rtl = false,
  tier: wanted,
  canAddDevices,
  onDone,
}: FirstBoxProps): ReactNode {
  const elements = useElements();
  const field = useRef<HTMLInputElement>(null);
  const [device] = useState(hints);
  const [tier, setTier] = useState(wanted ?? device.tier);
  const [text, setText] = useState('');
  const [result, setResult] = useState<{ content: HeroContent | null; shown: number }>({
    content: null,
    shown: 0,
  });
  const [isAfter, setAfter] = useState(false);
  const [seconds, setSeconds] = useState<number | null>(null);
  const player = useRef<ResultPlayer | null>(null);

  const { deck, reading, isKnown, openedAt } = useUnderstood(mine.understood);
  const feed = useRef({ deck, openedAt });
  feed.current = { deck, openedAt: openedAt ?? feed.current.openedAt };
  const thumb = useCallback((id: string) => mine.thumbnail(id, { size: 'tile' }), [mine]);
  const say = ({ key, parameters: { n, ...names } = {} }: Line): string =>
    ot(key, n === undefined ? names : { ...names, n: formatNumber(n, locale) });

  const stage = useStage(
    elements,
    (): StageOptions => ({
      lid: lid ?? null,
      tier,
      reduced: device.reduced,
      strict: device.strict,
      noClip: device.noClip,
      phone: device.phone,
      rtl,
      words: {
        privateName: ot('tmo.box.private'),
        privateLine: ot('tmo.box.privateLine'),
        tab: (card) => {
          const key = tabKey(card);
          return key && ot(key);
        },
      },
      thumb,
      onRead: () => field.current?.focus({ preventScroll: true }),
      onPick: (id) => void player.current?.showResult(id, null, true),
      onLow: () => {
        setTier('low');
        log.info('[first-box] low tier found while running');
      },
      haptic: hapticsHere(),
    }),
  );

  useEffect(() => {
    if (!stage) return;
    player.current = new ResultPlayer(stage, {
      build: (id: string, top: FirstBoxHit | null) =>
        buildHero(id, top, { deck: feed.current.deck, thumb, mine }),
      async show(content) {
        flushSync(() => setResult(({ shown }) => ({ content, shown: shown + 1 })));
        await new Promise(requestAnimationFrame);
      },
      showAfter: setAfter,
      landed() {
        const since = feed.current.openedAt;
        const taken = since === null ? null : (Date.now() - since) / 1000;
        setSeconds(taken);
        return taken;
      },
    });
    const timer = setTimeout(() => {
      feed.current.openedAt ??= Date.now();
      void stage.open();
    }, OPENS_AFTER_MS);
    return () => clearTimeout(timer);
  }, [stage, thumb, mine]);

  useEffect(() => {
    stage?.setDeck(deck.cards, tabbed(deck.cards, MOST_TABS));
  }, [stage, deck]);

  const search = useSearch(
    mine.understood,
    (match) => void letStand(match),
    ({ top }) => top && void player.current?.showResult(top.card.id, top),
  );
  /** Once the result before it has gone back into the box. */
  async function letStand(match: FeedMatch | null): Promise<void> {
    await player.current?.back();
    stage?.setStanding(match && match.ids.length > 0 ? new Set(match.ids) : null);
  }
  function type(value: string, isComposing = false): void {
    setText(value);
    void player.current?.back();
    if (!isComposing) search.ask(value);
  }

  /** All of the box again; whoever types on begins anew. */
  async function backToBox(): Promise<void> {
    if (!stage?.resultOpen && !player.current?.busy) return;
    search.ask('');
    await player.current?.back();
    field.current?.select();
  }

  useSheetFocus(elements.root, () => void backToBox());
  useBoxKeys(stage, (letter) => {
    field.current?.focus({ preventScroll: true });
    type(text + letter);
  });

  const word = useTriedWord(deck.cards.map(wordOf));
  const summary = search.match && { shown: search.match.ids.length, more: search.match.more };
  const { content } = result;
  const line =
    matchLine(summary, Boolean(reading?.phase)) ??
    accessLine(reading) ??
    (isKnown ? readingLine(reading) : null);
  return (
    <div className="qd-veil tmb-veil">
      <div
        ref={elements.root}
        className="tmb"
        role="dialog"
        aria-modal="true"
        aria-labelledby="tmb-title"
        tabIndex={-1}
        data-tier={tier}
        data-testid="first-box"
      >
        <div ref={elements.head} className="tmb-head">
          <h1 id="tmb-title">{ot('tmo.box.title')}</h1>
          <p>{ot('tmo.box.line')}</p>
        </div>
        {/* Whoever leafs in the box can type on. */}
        <div
          ref={elements.world}
          className="tmb-world"
          aria-hidden="true"
          onMouseDown={(event) => event.preventDefault()}
        />
        <div ref={elements.flat} className="tmb-flat" />
        <HeroView parts={elements} content={content} shown={result.shown} say={say} />
        <div ref={elements.after} className="tmb-after" data-on={isAfter || undefined} inert={!isAfter}>
          <p>
            {seconds !== null && seconds < LONG_S
              ? ot('tmo.box.after', { n: formatNumber(Math.max(1, Math.round(seconds)), locale) })
              : ot('tmo.box.afterLong')}
          </p>
          <div>
            {canAddDevices && (
              <Button look="outline" onClick={() => onDone('devices')} testId="first-box-devices">
                {ot('tmo.box.devices')}
              </Button>
            )}
            <Button look="primary" onClick={() => onDone()} testId="first-box-done">
              {ot('tmo.box.done')}
            </Button>
          </div>
        </div>
        <form
          className="tmb-ask"
          onSubmit={(event) => {
            event.preventDefault();
            if (!content) search.now();
          }}
        >
          <label>
            <Search size={20} aria-hidden="true" />
            <input
              ref={field}
              value={text}
              dir="auto"
              autoComplete="off"
              spellCheck={false}
              enterKeyHint="search"
              aria-label={ot('tmo.box.ask')}
              placeholder={word && !device.phone ? ot('tmo.box.askLike', { word }) : ot('tmo.box.ask')}
              onChange={(event) => type(event.target.value, (event.nativeEvent as InputEvent).isComposing)}
              onCompositionEnd={(event) => search.ask(event.currentTarget.value)}
              data-testid="first-box-ask"
            />
          </label>
          <p className="tmb-line" role="status" data-testid="first-box-line">
            {content ? ot('tmo.box.said', { name: content.name }) : line && say(line)}
          </p>
        </form>
        <Button className="tmb-leave" onClick={() => onDone()} testId="first-box-leave">
          {ot('tmo.box.leave')}
        </Button>
      </div>
    </div>
  );
}

/** Later, the seconds since the opening say nothing about the search. */
const LONG_S = 120;

function useElements(): ElementRefs {
  const make = useRef<HTMLDivElement>(null);
  const [elements] = useState(() => {
    const ref = (): typeof make => ({ current: null });
    return {
      root: ref(),
      head: ref(),
      world: ref(),
      flat: ref(),
      hero: ref(),
      heroFace: ref(),
      heroBg: ref(),
      heroInfo: ref(),
      heroShadow: ref(),
      media: ref(),
      after: ref(),
    };
  });
  return elements;
}

/** The first one that there is; it stays, for a text that changes while it is read is no help. */
function useTriedWord(words: (string | null)[]): string | null {
  const [kept, setKept] = useState<string | null>(null);
  const first = words.find((word) => word !== null) ?? null;
  useEffect(() => {
    if (first) setKept((word) => word ?? first);
  }, [first]);
  return useMemo(() => kept ?? first, [kept, first]);
}
