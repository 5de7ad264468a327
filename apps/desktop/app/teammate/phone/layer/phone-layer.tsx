// Over the teammate's screen: asks that are answered from a notification, and files that other apps have shared to this one.
import { type ReactNode, useMemo } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { apiCall } from '../../../core/service/api-client.ts';
import { useStore } from '../../../core/store.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { LayerProps } from '../../thread/extensions/extension.ts';
import { openAskInThread } from '../../thread/screen/open-ask.ts';
import { PhoneRunLayer } from '../first-run/phone-run-layer.tsx';
import type { ServiceCall } from '../native/phone-service.ts';
import { phoneCards } from './phone-cards.ts';
import { usePhoneDuties } from './phone-duties.ts';
import { usePhoneLine } from './use-phone-line.ts';

const PhoneCardSheet = lazyNamed(() => import('./phone-card-sheet.tsx'), 'PhoneCardSheet');

export interface PhoneLayerProps {
  host: TeammateHost;
  api: ServiceCall;
  openAsk(askId: string): void;
}

export function PhoneLayer({ host, api, openAsk }: PhoneLayerProps): ReactNode {
  const cards = useMemo(() => phoneCards({ host, api, openAsk }), [host, api, openAsk]);
  usePhoneLine(host, api, cards);
  const card = useStore(cards.card);
  return card && <PhoneCardSheet card={card} cards={cards} />;
}

export function PhoneW3Layer({ tm, host, openThread }: LayerProps): ReactNode {
  usePhoneDuties(tm.state);
  return (
    <>
      <PhoneLayer host={host} api={apiCall} openAsk={openAskInThread} />
      <PhoneRunLayer tm={tm} openThread={openThread} />
    </>
  );
}
