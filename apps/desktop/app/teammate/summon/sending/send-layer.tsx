// What lies over the list while something is being sent: the card of a sentence, or the people who could get what was picked.
import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { ShareBridge } from '#shared/shell/summon-bridge.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { PanelState } from '../panel/use-panel.ts';
import { recipientsIn } from '../people/recipients.ts';
import { isIn } from '../results/all/open-set.ts';
import { asKnownNow } from './as-known-now.ts';
import type { Places } from './flow/card-motion.ts';
import { SendCard } from './flow/send-card.tsx';
import { SendSheet } from './flow/send-sheet.tsx';
import { SendPicker } from './send-picker.tsx';

export interface SendLayerProps {
  t: Translate;
  locale: string;
  host: TeammateHost;
  panel: PanelState;
  share: ShareBridge | undefined;
  before: Places;
  /** The keyboard goes back to the line. */
  onLeft(): void;
}

/** Of the panel's layers; the card of a sentence is the flow's own. */
export function isSending({ flow, layers }: PanelState): boolean {
  return flow.ctx.step !== 'results' || layers.sendFor !== null;
}

export function SendLayer(props: SendLayerProps): ReactNode {
  const { t, host, panel, before } = props;
  if (panel.flow.ctx.step !== 'results')
    return <SendCard t={t} host={host} flow={panel.flow} d={panel.summon.d} before={before} />;
  return <PickRecipients {...props} />;
}

function PickRecipients({ t, locale, host, panel, share, onLeft }: SendLayerProps): ReactNode {
  const { files, picked, layers, setLayers, flow, summon } = panel;
  const { d, dest, query } = summon;
  const whole = useRef(layers.whole?.key === layers.sendFor ? layers.whole : null).current;
  /** As they were when the person pressed: a later answer may not have them any more. */
  const chosen = useRef<readonly FindRow[]>(
    files.filter((row) => {
      if (whole) return isIn(whole, row);
      return picked.refs.includes(layers.sendFor!) ? picked.refs.includes(row.ref) : row.ref === layers.sendFor;
    }),
  ).current;
  const rows = useMemo(() => asKnownNow(chosen, files), [chosen, files]);
  const left = useRef(onLeft);
  left.current = onLeft;
  useEffect(() => () => left.current(), []);
  const list = useMemo(() => (host.mine?.send ? recipientsIn({ t, locale }, d) : []), [t, locale, host, d]);
  const about = { t, locale, host, list, flow, onBack: () => setLayers({ ...layers, sendFor: null }) };
  const preselect = dest.team ? [`t:${dest.team.workspaceId}`] : dest.people.map(({ userId }) => `p:${userId}`);
  const [first] = rows;
  if (whole || rows.length > 1)
    return <SendSheet {...about} share={share} rows={rows} whole={whole} query={query} preselect={preselect} />;
  return first ? <SendPicker {...about} row={first} share={share} preselect={preselect} /> : null;
}
