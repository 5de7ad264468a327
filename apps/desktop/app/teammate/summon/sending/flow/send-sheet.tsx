// Picks who gets several files that were picked in the list.
import { type ReactNode, useMemo } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import type { Recipient } from '../../people/recipients.ts';
import { sizeWords, summary } from '../../words/send-summary.ts';
import { SendTo } from '../send-to.tsx';
import { setTopic } from '../set-topic.ts';
import { mayBePrivate } from './send-steps.ts';
import type { SendFlow } from './use-send-flow.ts';

export interface SendSheetProps {
  t: Translate;
  locale: string;
  host: TeammateHost;
  rows: readonly FindRow[];
  /** For which they were found. */
  query: string;
  list: readonly Recipient[];
  flow: SendFlow;
  onBack(): void;
}

export function SendSheet({ t, locale, host, rows, query, list, flow, onBack }: SendSheetProps): ReactNode {
  const { count, noun, bytes } = summary({ picked: rows.map(({ ref }) => ref), leftOut: [] }, rows);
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
        what: t(`teammate.w3.send.set.${noun}`, { n: count.toLocaleString(locale) }),
        sub,
      }}
      list={list}
      sensitive={rows.some(mayBePrivate) && 'sensitive'}
      sendSealed={(to, label, confirmed) => flow.sends.send(rows, to, label, confirmed)}
      onBack={onBack}
      onSent={onBack}
    />
  );
}
