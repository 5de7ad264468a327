// Picks who gets one found file.
import type { ReactNode } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { ShareBridge } from '#shared/shell/summon-bridge.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { Recipient } from '../people/recipients.ts';
import type { SendFlow } from './flow/use-send-flow.ts';
import { SendTo } from './send-to.tsx';
import { useShareActs } from './share-acts.ts';

/**
 * Fits a single row to `SendTo`: the row becomes the head, its flags become the level of warning,
 * and both the sealed send and the share ways get it as a list of one. Found sensitive content
 * outranks a partial reading. A finished send leaves by the same `onBack` as the back button.
 */
export interface SendPickerProps {
  t: Translate;
  locale: string;
  host: TeammateHost;
  row: FindRow;
  list: readonly Recipient[];
  flow: SendFlow;
  share?: ShareBridge | undefined;
  preselect?: readonly string[];
  onBack(): void;
}

export function SendPicker(props: SendPickerProps): ReactNode {
  // A new empty array on each render does no harm, since `SendTo` reads `preselect` for its first
  // state only.
  const { t, locale, host, row, list, flow, share, preselect = [], onBack } = props;
  const ways = useShareActs(host, share, [row]);
  return (
    <SendTo
      t={t}
      locale={locale}
      host={host}
      head={{ kind: 'file', row }}
      list={list}
      preselect={preselect}
      sensitive={row.sensitive?.length ? 'sensitive' : row.partial ? 'partial' : false}
      sendSealed={(to, label, confirmed) => flow.sends.send([row], to, label, confirmed)}
      ways={ways}
      onBack={onBack}
      onSent={onBack}
    />
  );
}
