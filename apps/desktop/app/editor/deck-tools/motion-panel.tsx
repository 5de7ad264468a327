// The panel beside a deck for the slide on stage: what the speaker says, how the slide comes in, and what moves on it and in
// which order.
import { Play, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import type { DeckMotionReport, MotionItem } from '#shared/motion/deck-motion.ts';
import { MOTION_TRANSITIONS, type MotionTransition } from '#shared/motion/transitions.ts';
import { MOTION_DEFAULT_TRANSITION_MS } from '#shared/motion/words.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { notesOfSlides } from '#shared/page/speaker-notes.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { useSlideDrag } from '../deck/slide-drag.ts';
import { useKeyboardReturn } from '../view/keyboard-return.ts';
import { type ChosenSlide, type NotedSlide, type SendMotion, useDeckMotion } from './motion-channel.ts';
import { Field, LengthField } from './motion-fields.tsx';
import { MotionNotes } from './motion-notes.tsx';
import { MotionStep } from './motion-step.tsx';
import { playEstimateMs } from './play-estimate.ts';
import { SoundPick } from './sound-pick.tsx';
import { TargetCard } from './target-card.tsx';
import '../design/design.css';
import './motion-panel.css';

export interface MotionPanelProps {
  slides: readonly Element[];
  /** The slide that was pressed last. */
  chosen?: ChosenSlide | null;
  canEdit: boolean;
  /** Each time that this grows, the keyboard goes to the speaker notes. */
  notesAsked?: number;
  onClose(): void;
}

/**
 * The panel renders its header from the start, but its parts wait until useDeckMotion reports a
 * present deck. Notes need an editable deck and a noted slide besides. Notes and Steps are keyed
 * by slide, so their local state starts anew when the slide changes, while Transition stays
 * mounted and keeps the focus it has.
 */
export function MotionPanel({ slides, chosen, canEdit, notesAsked = 0, onClose }: MotionPanelProps): ReactNode {
  const { t } = useTranslation();
  const [state, send, noted] = useDeckMotion(chosen);
  useKeyboardReturn();
  const parts = useRef<HTMLDivElement>(null);
  // The last value of notesAsked that was acted on. It starts at 0 with each mount, so a panel
  // that opens with notesAsked at 1 still answers it.
  const answered = useRef(0);
  // The same condition under which MotionNotes is rendered below; the two have to change together,
  // or the effect would look for a field that isn't there.
  const hasNotes = Boolean(state?.present && canEdit && noted);
  useEffect(() => {
    // A request that comes before the notes are there stays unanswered, and the effect runs again
    // once hasNotes turns true. A later change of hasNotes alone doesn't pull the focus back,
    // since answered has caught up by then.
    if (!hasNotes || notesAsked <= answered.current) return;
    answered.current = notesAsked;
    // Effects run after refs are attached, so on opening this wins over takeFocus, which has put
    // the focus on the transition field.
    parts.current?.querySelector('textarea')?.focus();
  }, [hasNotes, notesAsked]);
  return (
    <aside
      className="dp-side mo-panel"
      aria-label={t('deckMotion.title')}
      data-testid="motion-panel"
      onKeyDown={(event) => {
        // Key events bubble up from the fields, so Escape works from within the panel's parts as
        // well as from its header.
        if (event.key !== 'Escape') return;
        event.preventDefault();
        onClose();
      }}
    >
      <header>
        <h2>{t('deckMotion.title')}</h2>
        <span className="mo-tools">
          {state?.playable && <PlayButton state={state} send={send} />}
          <IconButton label={t('common.close')} onClick={onClose}>
            <X size={18} aria-hidden="true" />
          </IconButton>
        </span>
      </header>
      {state?.present && (
        <div ref={parts} className="dp-scroll mo-parts">
          {canEdit && noted && (
            <MotionNotes
              key={`notes-${noted.slideId}`}
              notes={notesOf(slides, noted)}
              slideId={noted.slideId}
              onWrite={(text) => send({ op: 'notes', text, slideId: noted.slideId })}
            />
          )}
          <Transition state={state} canEdit={canEdit} send={send} />
          <Steps key={`steps-${state.slideIndex}`} state={state} canEdit={canEdit} send={send} />
        </div>
      )}
    </aside>
  );
}

/** By its id: while somebody adds a slide above, the page's text and its frame count differently for a moment. */
function notesOf(slides: readonly Element[], { slideId, slideIndex }: NotedSlide): string {
  // The index is only a fallback, for a slide whose element has no id yet. A slide at that index
  // with a different id is not taken, or the notes of a neighbour would show up under this slide.
  const there = slides[slideIndex];
  // The text has the ids from the first change on.
  const nameless = there && !elementIdOf(there) ? there : null;
  const slide = slides.find((one) => elementIdOf(one) === slideId) ?? nameless;
  // The list passed in has one slide, so the first entry is its notes.
  return slide ? notesOfSlides([slide])[0]! : '';
}

/** It is pressed for as long as the slide plays. */
function PlayButton({ state, send }: Pick<PartProps, 'state' | 'send'>): ReactNode {
  const { t } = useTranslation();
  const [endsAt, setEndsAt] = useState(0);
  useEffect(() => {
    // The third argument of setTimeout is handed to setEndsAt, so the state returns to 0 when the
    // time is up. With endsAt at 0 there is no timer, and clearTimeout(undefined) does nothing.
    const timer = endsAt ? setTimeout(setEndsAt, endsAt - Date.now(), 0) : undefined;
    return () => clearTimeout(timer);
  }, [endsAt]);
  const play = () => {
    send({ op: 'play' });
    // Pressing again while it plays moves the end: the effect's cleanup drops the old timer before
    // the new one starts.
    setEndsAt(Date.now() + playEstimateMs(state));
  };
  return (
    <IconButton label={t('deckMotion.play')} aria-pressed={endsAt > 0} onClick={play}>
      <Play size={18} aria-hidden="true" />
    </IconButton>
  );
}

interface PartProps {
  state: DeckMotionReport;
  canEdit: boolean;
  send: SendMotion;
}

function Transition({ state, canEdit, send }: PartProps): ReactNode {
  const { t } = useTranslation();
  const { transition } = state;
  // Sends the whole transition each time, so a caller that changes one field has to spread the
  // others in. Null means that the slide has no transition.
  const set = (value: MotionTransition | null) => send({ op: 'transition', value });
  const choose = (effect: string) => {
    // Another effect keeps the duration and sound already chosen. Coming from no transition, there
    // is nothing to keep, and the default length without a sound applies.
    const { duration = MOTION_DEFAULT_TRANSITION_MS, sound = null } = transition ?? {};
    set(effect === 'none' ? null : { effect, duration, sound });
  };
  return (
    <fieldset className="mo-part" disabled={!canEdit}>
      <Field label={t('deckMotion.transition')}>
        {(id) => (
          <select
            ref={takeFocus}
            id={id}
            className="ds-field"
            value={transition?.effect ?? 'none'}
            onChange={(event) => choose(event.target.value)}
          >
            {MOTION_TRANSITIONS.map((one) => (
              <option key={one.id} value={one.id}>
                {t(`deckMotion.transition.${one.id}`)}
              </option>
            ))}
          </select>
        )}
      </Field>
      {transition && (
        <>
          <LengthField ms={transition.duration} onChange={(duration) => set({ ...transition, duration })} />
          <SoundPick value={transition.sound} t={t} onChange={(sound) => set({ ...transition, sound })} />
        </>
      )}
      {state.othersDiffer && (
        <Button look="outline" onClick={() => send({ op: 'transition', value: transition, all: true })}>
          {t('deckMotion.all')}
        </Button>
      )}
    </fieldset>
  );
}

function Steps({ state, canEdit, send }: PartProps): ReactNode {
  const { t } = useTranslation();
  const { items, selected, justAdded } = state;
  // The first selected box gives the card its name and kind; the rest only add their ids. With
  // nothing selected, target is undefined and the card is left out.
  const [target, ...others] = selected;
  const list = useRef<HTMLOListElement>(null);
  // The id of the one open row, not its index, so the same row stays open when the order changes
  // around it.
  const [open, setOpen] = useState<string | null>(null);
  /** The row that has the focus once the deck has changed. */
  const nextFocus = useRef<{ index: number; before: readonly MotionItem[] } | null>(null);
  // Notes which row to focus and the list as it is now. The index is clamped to 0..last, where
  // last is the final index the list will have after the change.
  const focusAfterwards = (index: number, last: number) => {
    nextFocus.current = { index: Math.max(0, Math.min(index, last)), before: items };
  };
  // Runs only when justAdded changes, so a row that the person closes again stays closed.
  useEffect(() => {
    if (justAdded) setOpen(justAdded);
  }, [justAdded]);
  // Has no dependency list on purpose: it looks after each render whether items has become another
  // array. Until then the old rows are still there, and focusing by index would hit the wrong one.
  useEffect(() => {
    if (!nextFocus.current || nextFocus.current.before === items) return;
    rowAt(list.current, nextFocus.current.index)?.focus();
    nextFocus.current = null;
  });

  const move = (from: number, to: number) => {
    const item = items[from];
    // Dragging and the keyboard both go through here, so a move past either end is dropped for
    // both.
    if (!item || to < 0 || to >= items.length) return;
    setOpen(null);
    send({ op: 'move', id: item.id, index: to });
  };
  const drag = useSlideDrag(list, false, move);
  const onKeyDown = (event: KeyboardEvent) => {
    const target = event.target as Element;
    const index = Number(target.closest('[data-index]')?.getAttribute('data-index') ?? -1);
    // Only keys pressed on the row's own button count. In the fields of an open row, arrows and
    // Delete keep their usual meaning.
    if (index < 0 || !target.matches('.mo-row')) return;
    const by = { ArrowUp: -1, ArrowDown: 1 }[event.key];
    // Without the right to edit, Alt with an arrow falls through to the next branch and just moves
    // the focus.
    if (by && event.altKey && canEdit) {
      focusAfterwards(index + by, items.length - 1);
      move(index, index + by);
    } else if (by) rowAt(list.current, index + by)?.focus();
    else if (canEdit && /^(?:Delete|Backspace)$/.test(event.key)) {
      // After a removal the last index is length - 2. Removing the last of three rows asks for
      // index 2, clamped to 1, so the focus lands on the row above.
      focusAfterwards(index, items.length - 2);
      send({ op: 'remove', id: items[index]!.id });
    } else return;
    // Reached only by keys that were used here; the others have returned and keep what the browser
    // does with them.
    event.preventDefault();
  };

  const clicks = clicksOf(items);
  return (
    <section className="mo-part">
      <h3 title={t('deckMotion.stepsHint')}>{t('deckMotion.steps')}</h3>
      {items.length > 0 && (
        <ol ref={list} className="mo-steps" onKeyDown={onKeyDown} onDragOver={drag.over} onDrop={drag.drop}>
          {items.map((item, index) => (
            <MotionStep
              key={item.id}
              item={item}
              index={index}
              click={clicks[index]!}
              isFirst={clicks[index] !== clicks[index - 1]}
              isOpen={open === item.id}
              canEdit={canEdit}
              dropMark={drag.markAt(index)}
              onOpen={(isOpen) => setOpen(isOpen ? item.id : null)}
              onDrag={drag.start}
              send={send}
            />
          ))}
        </ol>
      )}
      {canEdit && target && (
        <TargetCard
          key={target.elementId}
          api={{ send }}
          t={t}
          target={target}
          others={others.map(({ elementId }) => elementId)}
        />
      )}
      {!items.length && !selected.length && <p className="mo-none">{t('deckMotion.none')}</p>}
    </section>
  );
}

/** At which click each one plays: 0 for those that come with the slide. */
function clicksOf(items: readonly MotionItem[]): number[] {
  let click = 0;
  return items.map(({ start, byParagraph, paragraphs }) => {
    if (start === 'click') click++;
    const own = click;
    // A list played by paragraph uses up one click for each paragraph. With three paragraphs at
    // click 1, the counter moves on to 3, and the next item that starts on a click gets 4.
    if (start === 'click' && byParagraph) click += Math.max(0, paragraphs - 1);
    return own;
  });
}

/** One function for all times: another one would take the focus back with each change. */
function takeFocus(field: HTMLElement | null): void {
  field?.focus();
}

function rowAt(list: HTMLElement | null, index: number): HTMLElement | null {
  // Finds the row by the data-index that MotionStep writes. An index outside the list gives null,
  // and callers then leave the focus where it is.
  return list?.querySelector(`[data-index="${index}"] > .mo-row`) ?? null;
}
