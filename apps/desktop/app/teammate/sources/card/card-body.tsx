// What the card says and lists at each step of a look.
import { type ReactNode, useId } from 'react';
import type { Translation } from '../../../core/words/provider.tsx';
import type { TextParameters } from '../../../core/words/translate.ts';
import { firstOf } from '../../thread/people/names.ts';
import type { SourcesPayload } from './after-look.ts';
import { Check } from './check.tsx';
import { HitRow } from './hit-row.tsx';
import { secs, whenLabel } from './labels.ts';
import { PlaceRow } from './place-row.tsx';
import type { CardPhase } from './reduce-card.ts';
import type { LookCard } from './use-look.ts';

export type Words = Pick<Translation, 't' | 'locale'>;

export interface CardBodyProps {
  payload: SourcesPayload;
  team: string;
  look: LookCard;
  words: Words;
  labelId: string;
}

/**
 * Typed over every CardPhase, so a new phase doesn't compile until it has a title here.
 */
const TITLES: Readonly<Record<CardPhase, string>> = {
  hidden: 'teammate.w3.sources.title.where',
  counting: 'teammate.w3.sources.title.where',
  offer: 'teammate.w3.sources.title.where',
  pick: 'teammate.w3.sources.title.where',
  limited: 'teammate.w3.sources.title.limited',
  looking: 'teammate.w3.sources.title.looking',
  found: 'teammate.w3.sources.title.found',
  sending: 'teammate.w3.sources.title.sending',
  nothing: 'teammate.w3.sources.title.nothing',
  wiped: 'teammate.w3.sources.title.wiped',
  'share-offer': 'teammate.w3.sources.title.share',
  shared: 'teammate.w3.sources.title.shared',
};

/**
 * All the parts read the same look.state, and each decides by the phase whether it shows anything.
 * Places and Hits are never drawn together, as no phase is common to both.
 */
export function CardBody({ look, words, payload, team, labelId }: CardBodyProps): ReactNode {
  const { t } = words;
  // While these are missing, the texts get an empty string for the folder, the file or the time.
  const { phase, offer, view, error, sentName } = look.state;
  const about = {
    name: firstOf(payload.requesterName),
    team,
    folder: view?.shareName ?? '',
    file: sentName ?? '',
    // A function and not a finished text, so that the time is written for the locale it is called
    // with.
    when: (locale: string) => (offer?.again ? whenLabel(offer.again, locale, t) : ''),
  };
  // The heading has tabIndex -1 so that script can focus it while Tab passes it by: the card puts
  // the keyboard there when a step has no input to take it. The error has role "status", so a
  // screen reader says it without losing the place.
  return (
    <>
      <h2 id={labelId} tabIndex={-1}>
        {phase === 'shared' && <Check />}
        {t(titleOf(look), about)}
      </h2>
      <Lede look={look} words={words} about={about} />
      <Places look={look} t={t} labelId={labelId} />
      <Hits look={look} words={words} labelId={labelId} />
      {error && !QUIET.has(phase) && (
        <p role="status" className="tsrc-error" data-testid="tm-src-error">
          {t(errorKey(error), about)}
        </p>
      )}
    </>
  );
}

/**
 * Only "nothing" has more than one title. With view.unread "rest" it becomes "title.partly", with
 * "all" it is "title.unread", and without either it stays "title.nothing".
 */
function titleOf({ state: { phase, view } }: LookCard): string {
  if (phase !== 'nothing' || !view?.unread) return TITLES[phase];
  return `teammate.w3.sources.title.${UNREAD[view.unread]}`;
}

/**
 * The last part of a key, both for the title and for the sentence below it, so the two can't tell
 * different stories.
 */
const UNREAD = { all: 'unread', rest: 'partly' } as const;

/** A look goes on in them, or is over: no failure of before is said any more. */
const QUIET: ReadonlySet<CardPhase> = new Set(['looking', 'wiped', 'shared']);

/**
 * Partial on purpose of the type: a phase without an entry, such as "found", shows no sentence
 * here.
 */
const LEDES: { [Phase in CardPhase]?: string } = {
  offer: 'teammate.w3.sources.lede.where',
  pick: 'teammate.w3.sources.lede.pick',
  limited: 'teammate.w3.sources.lede.limited',
  nothing: 'teammate.w3.sources.lede.nothing',
  wiped: 'teammate.w3.sources.lede.wiped',
  'share-offer': 'teammate.w3.sources.lede.share',
};

interface Told extends Pick<CardBodyProps, 'look' | 'words'> {
  about: TextParameters;
}

/**
 * Up to three things, each by its own condition: a sentence, the figures of the look, and a bar
 * without a value while it goes on. While looking, there is no sentence, just the other two.
 */
function Lede({ look, words: { t, locale }, about }: Told): ReactNode {
  const { phase, view } = look.state;
  const isUnread = phase === 'nothing' && view?.unread;
  const said = isUnread ? `teammate.w3.sources.lede.${UNREAD[isUnread]}` : LEDES[phase];
  const isLook = phase === 'looking' || phase === 'found' || phase === 'nothing';
  // False, undefined or the figures. In English, 1234 files in 3210 ms give "1,234" and "3.2". No
  // files at all are still told as 0, since only undefined leaves the line out.
  const figures = isLook &&
    view?.files !== undefined && {
      count: view.files.toLocaleString(locale),
      secs: secs(view.ms, locale),
    };
  // The singular is chosen by view.files, as figures.count is already a text in the person's
  // language.
  return (
    <>
      {said && <p className="tsrc-lede">{t(said, about)}</p>}
      {figures && (
        <p className="tsrc-lede">
          {t(view.files === 1 ? 'teammate.w3.sources.lookedAtOne' : 'teammate.w3.sources.lookedAt', figures)}
        </p>
      )}
      {phase === 'looking' && <progress className="tsrc-looking" />}
    </>
  );
}

function Places({ look, t, labelId }: Pick<CardBodyProps, 'look' | 'labelId'> & Pick<Words, 't'>): ReactNode {
  // Radio buttons with the same name exclude each other across the page, so each list needs a name
  // of its own. As a hook, useId has to run before the early return.
  const group = useId();
  const { phase, offer, selected } = look.state;
  // Once another phase begins the places are gone, though the offer may still be in the state.
  if (phase !== 'offer' || !offer) return null;
  return (
    <div className="tsrc-rows" role="radiogroup" aria-labelledby={labelId}>
      {offer.suggestions.map((place) => (
        <PlaceRow
          key={place.id}
          place={place}
          group={group}
          t={t}
          isSelected={place.id === selected}
          onSelect={() => look.select(place.id)}
        />
      ))}
    </div>
  );
}

function Hits({ look, words, labelId }: Pick<CardBodyProps, 'look' | 'words' | 'labelId'>): ReactNode {
  const group = useId();
  const { phase, view, picked } = look.state;
  // Hits can be picked while the look still goes on. During "sending" they stay in sight but are
  // disabled, so the choice can't change under a file on its way.
  const isShown = phase === 'looking' || phase === 'found' || phase === 'sending';
  // Covers both a view that isn't there yet and one without hits, so no empty radiogroup is
  // announced.
  if (!isShown || !view?.hits.length) return null;
  return (
    <div className="tsrc-rows" role="radiogroup" aria-labelledby={labelId}>
      {view.hits.map((hit) => (
        <HitRow
          key={hit.ref}
          hit={hit}
          group={group}
          {...words}
          isPicked={hit.ref === picked}
          disabled={phase === 'sending'}
          onPick={() => look.pick(hit.ref)}
        />
      ))}
    </div>
  );
}

/**
 * Several codes may share one text, as the five refused places do. The keys have to match the
 * codes exactly, capitals included.
 */
const ERRORS: Readonly<Record<string, string>> = {
  NEEDS_CONFIRM: 'teammate.w3.sources.error.private',
  KEPT_PRIVATE: 'teammate.w3.sources.error.keptPrivate',
  SEARCHED: 'teammate.w3.sources.error.searched',
  TOO_BROAD: 'teammate.w3.sources.error.refused',
  CREDENTIAL_FOLDER: 'teammate.w3.sources.error.refused',
  BLOCKED_ROOT: 'teammate.w3.sources.error.refused',
  ROOT_NOT_ALLOWED: 'teammate.w3.sources.error.refused',
  NOT_A_FOLDER: 'teammate.w3.sources.error.refused',
  DRIVE_BLOCKED: 'teammate.w3.sources.error.driveBlocked',
  AlreadyDecided: 'teammate.requests.alreadyAnswered',
  gone: 'teammate.send.gone',
  FILE_GONE: 'teammate.send.gone',
  changed: 'teammate.send.changed',
  blocked: 'teammate.w3.sources.error.locked',
  OFFLINE: 'teammate.send.offline',
  RATE_LIMITED: 'teammate.w3.sources.error.limited',
  KEY_CHANGED: 'teammate.send.keyChanged',
};

/**
 * hasOwn keeps a code like "constructor" from finding something that the object inherits. Whatever
 * isn't listed gets the general text.
 */
function errorKey(code: string): string {
  return Object.hasOwn(ERRORS, code) ? ERRORS[code]! : 'teammate.w3.sources.error.other';
}
