// Over the teammate's screen: asks that are answered from a notification, and files that other apps have shared to this one.
import { type ReactNode, useEffect, useMemo } from 'react';
import { addressQuery, onAddressChange } from '../../../core/address/address-bar.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { apiCall } from '../../../core/service/api-client.ts';
import { useStore } from '../../../core/store.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { LayerProps } from '../../thread/extensions/extension.ts';
import { openAskInThread } from '../../thread/screen/open-ask.ts';
import { PhoneRunLayer } from '../first-run/phone-run-layer.tsx';
import type { ServiceCall } from '../native/phone-service.ts';
import { keptShared } from './kept-shared.ts';
import { phoneCards } from './phone-cards.ts';
import { usePhoneDuties } from './phone-duties.ts';
import { usePhoneLine } from './use-phone-line.ts';

const sharedHere = keptShared();

const PhoneCardSheet = lazyNamed(() => import('./phone-card-sheet.tsx'), 'PhoneCardSheet');

export interface PhoneLayerProps {
  host: TeammateHost;
  api: ServiceCall;
  openAsk(askId: string): void;
  over?: LayerProps['over'];
}

export function PhoneLayer({ host, api, openAsk, over }: PhoneLayerProps): ReactNode {
  const cards = useMemo(
    () => phoneCards({ host, api, openAsk, onSharedOver: sharedHere.forget }),
    [host, api, openAsk],
  );
  usePhoneLine(host, api, cards, sharedHere.take);
  const card = useStore(cards.card);
  // Any change of the address closes what has a step of its own: shared files would be lost by it.
  const isAsk = card !== null && card.files.length === 0;
  useEffect(() => {
    // An ask that the address names opens its thread first, and what lies below may have a step already.
    const isSettled = !location.hash && !addressQuery().has('ask');
    if (isAsk && isSettled) return over?.(cards.close);
  }, [isAsk, over, cards]);
  return card && <PhoneCardSheet card={card} cards={cards} />;
}

/** The browser takes as long to go a step back. */
const STEP_MS = 300;

/** A card that closes takes its own step of the history away first. */
async function openAskBelow(askId: string): Promise<void> {
  if (location.hash) {
    const { promise: isBack, resolve } = Promise.withResolvers<void>();
    const stop = onAddressChange(resolve);
    setTimeout(resolve, STEP_MS);
    await isBack;
    stop();
  }
  openAskInThread(askId);
}

export function PhoneW3Layer({ tm, host, openThread, over }: LayerProps): ReactNode {
  usePhoneDuties(tm.state);
  return (
    <>
      <PhoneLayer host={host} api={apiCall} openAsk={openAskBelow} over={over} />
      <PhoneRunLayer tm={tm} openThread={openThread} />
    </>
  );
}
