// The person picks which of the found files go to whoever asked.

import { type ReactNode, useId, useState } from 'react';
import type { WholeSummary } from '#shared/teammate/records/offers.ts';
import { formatBytes } from '#shared/teammate/words/format-bytes.ts';
import { useDockFind } from '../../candidates/dock-find.tsx';
import { LaterChips } from '../../sending/later-chips.tsx';
import type { ThreadEnv } from '../../thread-env.ts';
import { FoundIn } from '../pieces/found-in.tsx';
import { NotHereLine } from '../pieces/not-here-line.tsx';
import { SendFailed } from '../pieces/send-failed.tsx';
import { SendFoot } from '../pieces/send-foot.tsx';
import { Shell } from '../pieces/shell.tsx';
import { useArmed } from '../pieces/use-armed.ts';
import { WhichPerson } from '../pieces/which-person.tsx';
import { WordsField } from '../pieces/words-field.tsx';
import { ChooseList } from './choose-list.tsx';
import { type Chosen, chooseTitle, sendLabel } from './choose-words.ts';
import { receiverOf } from './receiver.ts';
import { type ChooseInputs, usePicked } from './use-picked.ts';
import { useSending } from './use-sending.ts';

/**
 * Lets a special case of choosing put its own words above the list and its own button in the foot,
 * without a dock of its own.
 */
export interface ChooseDockProps extends ChooseInputs {
  /** What its person should know before they pick. */
  lead?: ReactNode;
  /** Another way to answer. */
  otherWay?: ReactNode;
}

/**
 * `usePicked` holds what is chosen, and `useSending` gets that same object, so what is sent is
 * what the list shows. The title, the button's words and the list are all drawn from it too.
 */
export function ChooseDock(props: ChooseDockProps): ReactNode {
  const { r, env, offer, isNew, keyBlocked, again, lead, otherWay } = props;
  const { t, locale, host, tm } = env;
  const labelId = useId();
  // Swaps the "not here" line for the field where the search can be put in other words; closing
  // the field brings the line back.
  const [asksWords, setAsksWords] = useState(false);
  const picks = usePicked(props);
  const { isBusy, leaving, send, decline } = useSending(props, picks);
  const { rows, groups, isMulti, severalGo, whole, picked } = picks;
  // Only for refs taken from `rows`, as with the finder and `WhichPerson`, which are both given
  // them. An unknown ref would pass undefined on, since the `!` checks nothing at run time.
  const pickRef = (ref: string): void => picks.pick(rows.find((each) => each.ref === ref)!);
  // The key joins the ask and the offer's revision: ask "a1" at revision 2 gives "a1 2", and an
  // offer without a revision counts as 0. So a new offer for the same ask changes the key as well.
  // Finding is off for a single row, while several files go, and when the dock takes the keyboard
  // itself.
  const find = useDockFind(env, {
    resetKey: `${r.target.id} ${offer.rev ?? 0}`,
    rows,
    // Whoever has turned to the whole list wants to see it.
    enabled: rows.length > 1 && !severalGo && !props.takesKeyboard,
    askText: r.text,
    onPick: pickRef,
  });
  // Follows what is shown and whether the person has touched the choice. Both ways of sending heed
  // it: the foot is given it, and the chips for later are disabled until it is true.
  const isArmed = useArmed(picks.shown, picks.isTouched);

  // The one set of facts for both title and button, so their words can't disagree. `whole` and
  // `groups` are null, not 0, when the offer has none, which keeps "no groups" apart from an empty
  // list of them.
  const chosen: Chosen = {
    to: receiverOf(r, tm.state),
    rows: rows.length,
    whole: whole?.count ?? null,
    groups: groups?.length ?? null,
    isMulti,
    picked: picked.length,
  };
  return (
    <Shell
      isNew={isNew}
      leaving={leaving}
      labelId={labelId}
      target={r.target.id}
      phase={again.phase}
      keyBlocked={keyBlocked}
      takesKeyboard={props.takesKeyboard}
      foot={
        <>
          {otherWay}
          <SendFoot
            isBusy={isBusy}
            send={sendLabel(t, locale, chosen)}
            canSend={picked.length > 0 && !keyBlocked}
            isArmed={isArmed}
            onSend={() => void send()}
            onDecline={() => void decline('decline')}
          />
        </>
      }
    >
      <SendFailed r={r} env={env} />
      <h2 id={labelId}>{chooseTitle(t, locale, chosen)}</h2>
      <FoundIn r={r} env={env} offer={offer} />
      {offer.held === 'first-contact' && chosen.to.kind === 'person' && (
        <p className="tt-lede">{t('teammate.held.firstContact', { name: chosen.to.name })}</p>
      )}
      {lead}
      {whole && <WholeLine whole={whole} env={env} />}
      {offer.which && !severalGo && (
        <WhichPerson
          which={offer.which}
          rows={rows}
          asker={chosen.to.name ?? ''}
          picked={picked[0]?.ref ?? null}
          onPick={pickRef}
        />
      )}
      {find}
      <ChooseList r={r} env={env} picks={picks} labelId={labelId} isBusy={isBusy} />
      {host.schedule && r.scope !== 'self' && picked.length > 0 && (
        <LaterChips t={t} ask={r} disabled={isBusy || keyBlocked || !isArmed} onPick={(at) => void send(at)} />
      )}
      {asksWords ? (
        <WordsField again={again} onClose={() => setAsksWords(false)} />
      ) : (
        <NotHereLine
          env={env}
          again={again}
          isBusy={isBusy}
          onWords={() => setAsksWords(true)}
          onMany={rows.length > 1 && !severalGo && host.decideMany ? picks.turnMulti : undefined}
          onNotHere={() => void decline('not-here')}
        />
      )}
    </Shell>
  );
}

/**
 * Tells how many files the whole holds and their size. Held ones get a second sentence, and only
 * if there are some: with 12 files and 0 held the line ends after the size. Counts are written in
 * the person's locale, so 1200 may read "1,200".
 */
function WholeLine({ whole, env: { t, locale } }: { whole: WholeSummary; env: ThreadEnv }): ReactNode {
  const { count, bytes, held } = whole;
  return (
    <p className="tt-lede">
      {t('teammate.thread.wholeLine', {
        count: count.toLocaleString(locale),
        size: formatBytes(bytes, locale),
      })}
      {held > 0 && ` ${t('teammate.thread.wholeHeld', { count: held.toLocaleString(locale) })}`}
    </p>
  );
}
