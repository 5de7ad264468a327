// Nothing fits what was asked for: what comes closest can go all the same, or the asker hears that it isn't here.
import { type ReactNode, useId, useMemo, useRef, useState } from 'react';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useParserWarm } from '../../parser-warm/use-parser-warm.ts';
import { rowTitles } from '../file-titles/row-titles.ts';
import { closestRows, dockRows } from '../view-model/verdict.ts';
import { rowId } from './choose/picks.ts';
import { receiverName } from './choose/receiver.ts';
import type { DockProps, LookAgain } from './pieces/dock-props.ts';
import { useElsewhere } from './pieces/elsewhere.tsx';
import { flyToLog } from './pieces/fly-to-log.ts';
import { NotHereLine } from './pieces/not-here-line.tsx';
import { OptionRow } from './pieces/option-row.tsx';
import { SendFailed } from './pieces/send-failed.tsx';
import { setSendTime } from './pieces/send-time.ts';
import { Shell } from './pieces/shell.tsx';
import { LAST_SENT, useDecision } from './pieces/use-decision.ts';
import { WordsField } from './pieces/words-field.tsx';

export interface NotFoundDockProps extends DockProps {
  offer: OfferPlaintext;
  again: LookAgain;
  showsFaces?: boolean;
}

/**
 * Nothing is picked in advance here: a file goes only after a press on its row, while the answer
 * that it isn't here needs no pick. Both go through the same decide, so one under way disables the
 * other.
 */
export function NotFoundDock(props: NotFoundDockProps): ReactNode {
  const { r, env, offer, again, isNew, keyBlocked, showsFaces } = props;
  const { t, locale, tm, host } = env;
  const labelId = useId();
  // Lets send find the picked row's tile on the page, from which the file takes its flight.
  const list = useRef<HTMLDivElement>(null);
  const parse = useParserWarm();
  const [asksWords, setAsksWords] = useState(false);
  /** A row's id: another offer may give its ref to another file. */
  const [pick, setPick] = useState<string | null>(null);
  const { decide, isBusy, leaving } = useDecision(props);
  const elsewhere = useElsewhere(props);
  // Kept the same between renders, because titles is worked out anew whenever rows is another
  // array.
  const rows = useMemo(() => closestRows(dockRows(offer), r.parsed), [offer, r.parsed]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is another one at each turn, its words follow the locale.
  const titles = useMemo(() => rowTitles(rows, { t, locale, parse }), [rows, locale, parse]);
  // Looked up anew at each render instead of being cleared when the offer changes. A pick whose id
  // is no longer among the rows finds nothing, and sending is disabled again.
  const picked = rows.find((row) => rowId(row, offer) === pick);
  const name = receiverName(r, env);

  const isOwn = r.scope === 'self';
  const noneLede = isOwn ? 'teammate.thread.notFoundNoneOwn' : 'teammate.thread.notFoundNone';
  // With rows the lede speaks of the closest ones, whoever asks. Only an empty list tells one's
  // own search from another person's ask.
  const lede = rows.length > 0 ? 'teammate.thread.notFoundClosest' : noneLede;

  async function send(): Promise<void> {
    // Checked here too and not only on the button, as picked may be undefined and a blocked key
    // must stop the request itself.
    if (isBusy || !picked || keyBlocked) return;
    LAST_SENT.set(r.target.id, picked.ref);
    // Found before decide starts, while the row is sure to be there. CSS.escape keeps a quote or
    // backslash in the ref from breaking the selector.
    const tile = list.current?.querySelector(`[data-dock-tile="${CSS.escape(picked.ref)}"]`);
    await decide({
      decision: 'send',
      async tell() {
        // The flight starts before the request and is awaited after it, so both run side by side
        // and the answer is handed on only once the file has landed. If the request throws, nobody
        // waits for the flight.
        const flight = flyToLog(tile);
        // This dock offers no time for later, but one may be left from a send that failed
        // elsewhere. Null clears it before the file goes.
        await setSendTime(host, r, null);
        const answer = await tm.actions.decide(r, 'send', picked.ref, offer);
        await flight;
        return answer;
      },
      note: { title: picked.name, ref: picked.ref },
      log: '[teammate-decide] send closest failed',
    });
  }

  // No file leaves with this answer, so neither a missing pick nor a blocked key holds it back;
  // its button is disabled only while busy.
  const notHere = (): Promise<void> =>
    decide({
      decision: 'not-here',
      tell: () => tm.actions.decide(r, 'not-here'),
      log: '[teammate-decide] not-here failed',
    });

  // Must stay below all the hooks: React needs them called in the same order at each render, also
  // while the other card is shown.
  if (elsewhere.card) return elsewhere.card;
  return (
    <Shell
      isNew={isNew}
      leaving={leaving}
      labelId={labelId}
      target={r.target.id}
      phase={again.phase}
      keyBlocked={keyBlocked}
      foot={
        <>
          <Button look={rows.length > 0 ? 'plain' : 'outline'} disabled={isBusy} onClick={() => void notHere()}>
            {t('teammate.thread.menu.notHere')}
          </Button>
          {rows.length > 0 && (
            <Button
              look="primary"
              busy={isBusy}
              disabled={!picked || keyBlocked}
              testId="teammate-send"
              onClick={() => void send()}
            >
              {picked ? t('teammate.thread.sendTo', { name }) : t('teammate.thread.pickToSend')}
            </Button>
          )}
        </>
      }
    >
      <SendFailed r={r} env={env} />
      <h2 id={labelId}>{t(isOwn ? 'teammate.thread.notFoundOwn' : 'teammate.thread.notFound', { name })}</h2>
      <p className="tt-lede">{t(lede, { name })}</p>
      {rows.length > 0 && (
        <div ref={list} className="tt-options" data-options="" role="radiogroup" aria-labelledby={labelId}>
          {rows.map((row, at) => {
            // Compared with pick for three things: the mark, the tab stop and the second press,
            // which sets pick to null. Without a pick the first row is the stop, so that the
            // keyboard can get into the group.
            const id = rowId(row, offer);
            return (
              <OptionRow
                key={row.ref}
                row={row}
                env={env}
                title={titles.get(row.ref)!}
                askText={r.text}
                role="radio"
                isPicked={id === pick}
                isStop={picked ? id === pick : at === 0}
                isBusy={isBusy}
                showsFaces={showsFaces}
                onPick={() => setPick(id === pick ? null : id)}
              />
            );
          })}
        </div>
      )}
      {asksWords ? (
        <WordsField again={again} onClose={() => setAsksWords(false)} />
      ) : (
        <NotHereLine
          env={env}
          again={again}
          isEmpty={rows.length === 0}
          isBusy={isBusy}
          onWords={() => setAsksWords(true)}
          {...(dockRows(offer).length === 0 && elsewhere.open && { onElsewhere: elsewhere.open })}
        />
      )}
    </Shell>
  );
}
