// The person picks which of the found files go to whoever asked.
import { type ReactNode, useId, useMemo, useState } from 'react';
import type { OfferCandidate, WholeSummary } from '#shared/teammate/records/offers.ts';
import { formatBytes } from '#shared/teammate/words/format-bytes.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useParserWarm } from '../../../parser-warm/use-parser-warm.ts';
import { rowTitles } from '../../file-titles/row-titles.ts';
import { LaterChips } from '../../sending/later-chips.tsx';
import type { ThreadEnv } from '../../thread-env.ts';
import { NotHereLine } from '../pieces/not-here-line.tsx';
import { OptionRow } from '../pieces/option-row.tsx';
import { SendFailed } from '../pieces/send-failed.tsx';
import { Shell } from '../pieces/shell.tsx';
import { useArmed } from '../pieces/use-armed.ts';
import { WhichPerson } from '../pieces/which-person.tsx';
import { whySentence } from '../pieces/why-sentence.ts';
import { WordsField } from '../pieces/words-field.tsx';
import { type Chosen, chooseTitle, sendLabel } from './choose-words.ts';
import { receiverOf } from './receiver.ts';
import { type ChooseInputs, useChoosing } from './use-choosing.ts';

export interface ChooseDockProps extends ChooseInputs {
  /** What its person should know before they pick. */
  lead?: ReactNode;
  /** Another way to answer. */
  otherWay?: ReactNode;
}

export function ChooseDock(props: ChooseDockProps): ReactNode {
  const { r, env, offer, isNew, keyBlocked, again, lead, otherWay } = props;
  const { t, locale, host, tm } = env;
  const labelId = useId();
  const [asksWords, setAsksWords] = useState(false);
  const parse = useParserWarm();
  const choosing = useChoosing(props);
  const { rows, groups, isMulti, severalGo, whole, picked, isPicked, isBusy } = choosing;
  const isArmed = useArmed(choosing.shown, choosing.isTouched);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is another one at each turn, its words follow the locale.
  const words = useMemo(() => {
    const titles = rowTitles(rows, { t, locale, parse });
    const whys = new Map(
      rows.map((row) => [row.ref, whySentence(row, env, parse, rows, r.parsed, { first: rows.length > 1 })]),
    );
    return { titles, whys };
  }, [rows, locale, parse, r.parsed]);

  const chosen: Chosen = {
    to: receiverOf(r, tm.state),
    rows: rows.length,
    whole: whole?.count ?? null,
    groups: groups?.length ?? null,
    isMulti,
    picked: picked.length,
  };
  const stop = picked[0] ?? rows[0];
  const row = (each: OfferCandidate): ReactNode => (
    <OptionRow
      key={each.ref}
      row={each}
      env={env}
      title={words.titles.get(each.ref)!}
      // A phone has room for one reason.
      why={env.narrow && rows.length > 1 && !isPicked(each) ? undefined : words.whys.get(each.ref)}
      askText={r.text}
      role={severalGo ? 'checkbox' : 'radio'}
      isPicked={isPicked(each)}
      isStop={each === stop}
      isBusy={isBusy}
      onPick={() => choosing.pick(each)}
    />
  );
  return (
    <Shell
      isNew={isNew}
      leaving={choosing.leaving}
      labelId={labelId}
      target={r.target.id}
      phase={again.phase}
      keyBlocked={keyBlocked}
      takesKeyboard={props.takesKeyboard}
      foot={
        <>
          {otherWay}
          <Button disabled={isBusy} onClick={() => void choosing.decline('decline')}>
            {t('teammate.thread.dontSend')}
          </Button>
          <Button
            look="primary"
            busy={isBusy}
            disabled={picked.length === 0 || keyBlocked}
            aria-disabled={!isArmed || undefined}
            testId="teammate-send"
            onClick={() => isArmed && void choosing.send()}
          >
            {sendLabel(t, locale, chosen)}
          </Button>
        </>
      }
    >
      <SendFailed r={r} env={env} />
      <h2 id={labelId}>{chooseTitle(t, locale, chosen)}</h2>
      {lead}
      {whole && <WholeLine whole={whole} env={env} />}
      {offer.which && !severalGo && (
        <WhichPerson
          which={offer.which}
          rows={rows}
          asker={chosen.to.name ?? ''}
          picked={picked[0]?.ref ?? null}
          onPick={(ref) => choosing.pick(rows.find((each) => each.ref === ref)!)}
        />
      )}
      <div
        className="tt-options"
        data-options=""
        role={severalGo ? 'group' : 'radiogroup'}
        aria-labelledby={labelId}
      >
        {groups
          ? groups.map((members) => (
              <div
                key={members[0]!.ref}
                className="tt-options-of"
                data-several={members.length > 1 || undefined}
              >
                {members.length > 1 && <small>{t('teammate.thread.oneOfThese')}</small>}
                {members.map(row)}
              </div>
            ))
          : rows.map(row)}
      </div>
      {host.schedule && picked.length > 0 && (
        <LaterChips
          t={t}
          locale={locale}
          ask={r}
          disabled={isBusy || keyBlocked || !isArmed}
          onPick={(at) => void choosing.send(at)}
        />
      )}
      {asksWords ? (
        <WordsField again={again} onClose={() => setAsksWords(false)} />
      ) : (
        <NotHereLine
          env={env}
          again={again}
          isBusy={isBusy}
          onWords={() => setAsksWords(true)}
          onMany={rows.length > 1 && !severalGo && host.decideMany ? choosing.turnMulti : undefined}
          onNotHere={() => void choosing.decline('not-here')}
        />
      )}
    </Shell>
  );
}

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
