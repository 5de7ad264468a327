// Picks who gets several files: those that were picked in the list, or everything that was asked for.
import { type ReactNode, useMemo } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { ShareBridge } from '#shared/shell/summon-bridge.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import type { Recipient } from '../../people/recipients.ts';
import { bytesOf, countOf, isIn, type OpenSet } from '../../results/all/open-set.ts';
import { sizeWords, summary } from '../../words/send-summary.ts';
import { SendTo } from '../send-to.tsx';
import { setTopic } from '../set-topic.ts';
import { useShareActs } from '../share-acts.ts';
import { readWholeSet } from '../whole-rows.ts';
import { mayBePrivate } from './send-steps.ts';
import type { SendFlow } from './use-send-flow.ts';

export interface SendSheetProps {
  t: Translate;
  locale: string;
  host: TeammateHost;
  rows: readonly FindRow[];
  /** Of which the rows are the first ones. All of it goes. */
  whole?: OpenSet | null;
  /** For which they were found. */
  query: string;
  list: readonly Recipient[];
  /** Keys of those who are chosen from the start. */
  preselect: readonly string[];
  flow: SendFlow;
  share?: ShareBridge | undefined;
  onBack(): void;
}

const NONE: readonly FindRow[] = [];

export function SendSheet(props: SendSheetProps): ReactNode {
  const { t, locale, host, rows, whole, query, list, preselect, flow, share, onBack } = props;
  // Of a whole set, nobody has looked yet which files may be private.
  const ways = useShareActs(host, share, whole ? NONE : rows);
  const picked = summary({ picked: rows.map(({ ref }) => ref), leftOut: [] }, rows);
  const [count, bytes] = whole ? [countOf(whole), bytesOf(whole)] : [picked.count, picked.bytes];
  const topic = useMemo(() => setTopic(query).topic, [query]);
  const sub = [topic, sizeWords(bytes, locale)].filter(Boolean).join(' · ');
  return (
    <SendTo
      t={t}
      locale={locale}
      host={host}
      head={{
        kind: 'set',
        rows,
        what: t(`teammate.w3.send.set.${picked.noun}`, { n: count.toLocaleString(locale) }),
        sub,
        count,
      }}
      list={list}
      preselect={preselect}
      sensitive={rows.some(mayBePrivate) && 'sensitive'}
      sendSealed={async (to, label, confirmed) => {
        const going = whole ? (await readWholeSet(host.mine!, whole)).filter((row) => isIn(whole, row)) : rows;
        return flow.sends.send(going, to, label, confirmed);
      }}
      {...(!whole && { ways })}
      onBack={onBack}
      onSent={onBack}
    />
  );
}
