// The end of the first run on a computer: a box with everything that was understood of the person's files. They type what
// they remember, and the file comes out of it.

import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import type { FeedMatch } from '#shared/teammate/records/understood.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import '../../../../core/kit/dialogs/dialogs.css';
import { createLogger } from '../../../../core/log/logger.ts';
import { formatNumber } from '../../../../core/words/figures.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { OnScreen } from '../../../on-screen.tsx';
import { useSheetFocus } from '../../../settings/sheets/sheet-focus.ts';
import '../card/result-card.css';
import { tabbed, tabKey } from '../deck.ts';
import '../stage/box.css';
import type { Rect } from '../stage/geometry.ts';
import type { BoxTier, StageOptions } from '../stage/stage-parts.ts';
import { AfterLine } from './after-line.tsx';
import { AskField } from './ask-field.tsx';
import type { BoxMine } from './feed.ts';
import './first-box.css';
import { hapticsHere } from './haptics.ts';
import { HeroView } from './hero-view.tsx';
import { hints } from './hints.ts';
import { accessLine, type Line, matchLine, readingLine } from './lines.ts';
import { useBoxKeys } from './use-box-keys.ts';
import { useResults } from './use-results.ts';
import { useSearch } from './use-search.ts';
import { type ElementRefs, useStage } from './use-stage.ts';
import { useUnderstood } from './use-understood.ts';

export interface FirstBoxProps {
  /**
   * Should stay the same object between renders: a new one makes a new thumb, and with it a new
   * ResultPlayer in useResults.
   */
  mine: BoxMine;
  t: Translate;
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

/**
 * Ties the stage, the search and the player together. A letter goes through type to the search;
 * the match comes back to letStand, which tells the stage which cards stand, and a top hit goes to
 * the player. What the player shows returns as content from useResults, and fills both the hero
 * and the line at the field.
 */
function Box({
  mine,
  t,
  locale,
  lid,
  rtl = false,
  tier: wanted,
  canAddDevices,
  onDone,
}: FirstBoxProps): ReactNode {
  const elements = useElements();
  const field = useRef<HTMLInputElement>(null);
  // The function itself is handed over, so React calls it at the first render and keeps the
  // answer. A window made narrower later does not change phone.
  const [device] = useState(hints);
  // State, because the stage may lower it through onLow while running. The tier prop counts at the
  // first render; a later change of it has no effect here.
  const [tier, setTier] = useState(wanted ?? device.tier);
  const [text, setText] = useState('');
  const { deck, reading, isKnown, openedAt } = useUnderstood(mine.understood);
  // A ref, so that the timer and the player read the deck and the opening time of this moment
  // without being set up again for each new deck.
  const known = useRef({ deck, openedAt });
  // The timer below may have written openedAt while useUnderstood still gives null. Without
  // falling back on the earlier value, the next render would wipe that time.
  known.current = { deck, openedAt: openedAt ?? known.current.openedAt };
  // Kept stable because the effect in useResults depends on it: a new function at each render
  // would replace the player each time, even in the middle of a result.
  const thumb = useCallback((id: string) => mine.thumbnail(id, { size: 'tile' }), [mine]);
  // The number is taken out of the parameters and written in the manner of the locale; names,
  // places and times pass through untouched.
  const say = ({ key, parameters: { n, ...names } = {} }: Line): string =>
    t(key, n === undefined ? names : { ...names, n: formatNumber(n, locale) });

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
        privateName: t('tmo.box.private'),
        privateLine: t('tmo.box.privateLine'),
        // A card without a key gets that empty value back, and t is not asked for it.
        tab: (card) => {
          const key = tabKey(card);
          return key && t(key);
        },
      },
      thumb,
      onRead: () => field.current?.focus({ preventScroll: true }),
      // A card picked by hand has no hit to explain it, hence null, and is lifted the quick way.
      // The player is declared further down, which works because a pick comes after this render
      // has passed that line.
      onPick: (id) => void player.current?.showResult(id, null, true),
      onLow: () => {
        setTier('low');
        log.info('[first-box] low tier found while running');
      },
      haptic: hapticsHere(),
    }),
  );

  // The player comes as a ref: it is made in an effect once there is a stage, so every use of it
  // here allows for null.
  const { player, content, shown, isTold, seconds } = useResults(stage, { mine, thumb, known });

  useEffect(() => {
    if (!stage) return;
    const timer = setTimeout(() => {
      // An opening time that is already known is kept, so the seconds told with a result count
      // from the first opening.
      known.current.openedAt ??= Date.now();
      void stage.open();
    }, OPENS_AFTER_MS);
    // A box that is left, or gets another stage, within the half second is not opened by the old
    // timer.
    return () => clearTimeout(timer);
  }, [stage]);

  useEffect(() => {
    // A deck that arrives before the stage is not lost, as the effect runs again once the stage is
    // there.
    stage?.setDeck(deck.cards, tabbed(deck.cards, MOST_TABS));
  }, [stage, deck]);

  const search = useSearch(
    mine.understood,
    (match) => void letStand(match),
    ({ top }) => top && void player.current?.showResult(top.card.id, top),
  );
  // What nobody had read a moment ago may be there now.
  const isMissing = search.match?.ids.length === 0;
  const { next: readCards } = deck;
  const phase = reading?.phase;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is asked for with each new file, not with each letter.
  useEffect(() => {
    // Asks again with the same words when the deck or the phase moves on, but just for a match
    // that came back with no ids. A search that found something is left alone, so its result does
    // not jump while files are still being read.
    if (isMissing) search.ask(text);
  }, [readCards, phase]);
  /** Once the result before it has gone back into the box. */
  async function letStand(match: FeedMatch | null): Promise<void> {
    // The cards change their standing after the open result is back among them, not while it is
    // still on its way.
    await player.current?.back();
    // No match and a match without ids both give null, so a search that finds nothing singles out
    // no card.
    stage?.setStanding(match && match.ids.length > 0 ? new Set(match.ids) : null);
  }
  // The field follows at once, while the result goes back without being waited for. Letters still
  // being composed with an input method are shown but not searched, since they are not yet the
  // word that is meant.
  function type(value: string, isComposing = false): void {
    setText(value);
    void player.current?.back();
    if (!isComposing) search.ask(value);
  }

  /** All of the box again; whoever types on begins anew. */
  function backToBox(): void {
    // Does nothing when no result is open or under way, so the text is not selected for no reason.
    if (!stage?.resultOpen && !player.current?.busy) return;
    // The words stay in the field but are selected, so the next letter replaces them.
    field.current?.select();
    search.ask('');
  }

  useSheetFocus(elements.root, backToBox);
  useBoxKeys(stage, (letter) => {
    field.current?.focus({ preventScroll: true });
    // useBoxKeys has stopped the key from doing its own work, so the letter is added here: "har"
    // and a pressed "b" give "harb".
    type(text + letter);
  });

  const summary = search.match && { shown: search.match.ids.length, more: search.match.more };
  // The first line that has something to say wins: the match, then the access to folders, then the
  // reading. The last waits for isKnown, because readingLine takes a missing reading for an empty
  // computer and would say so too early.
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
          <h1 id="tmb-title">{t('tmo.box.title')}</h1>
          <p>{t('tmo.box.line')}</p>
        </div>
        {/* Whoever leafs in the box can type on. */}
        <div
          ref={elements.world}
          className="tmb-world"
          aria-hidden="true"
          onMouseDown={(event) => event.preventDefault()}
        />
        <div ref={elements.flat} className="tmb-flat" />
        <HeroView parts={elements} content={content} shown={shown} say={say} />
        <AfterLine
          ref={elements.after}
          t={t}
          locale={locale}
          isShown={isTold}
          seconds={seconds}
          canAddDevices={canAddDevices}
          onDone={onDone}
        />
        <AskField
          ref={field}
          t={t}
          text={text}
          cards={deck.cards}
          isNarrow={device.phone}
          line={content ? t('tmo.box.said', { name: content.name }) : line && say(line)}
          onType={type}
          onEnter={() => !content && search.now()}
        />
        <Button className="tmb-leave" onClick={() => onDone()} testId="first-box-leave">
          {t('tmo.box.leave')}
        </Button>
      </div>
    </div>
  );
}

function useElements(): ElementRefs {
  const make = useRef<HTMLDivElement>(null);
  // Made once in the initializer, so the stage and the markup share the same refs through all
  // renders.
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
