// Joins the cards to everything from which the phone tells the page something.
import { useEffect } from 'react';
import { claimAppPaths } from '../../../core/phone/app-path.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { nativeBridge } from '../native/capabilities.ts';
import { attachNativePreview, type OutboxItem } from '../native/phone-files.ts';
import {
  refreshDrawerGrant,
  registerRichPush,
  type ServiceCall,
  takeDrawerCounts,
} from '../native/phone-service.ts';
import type { PhoneCards } from './phone-cards.ts';
import { parsePhoneIntent, stripIntentFromUrl } from './phone-intent.ts';
import { followWorkerAsks } from './service-worker-asks.ts';

const TEAMMATE_ADDRESS = /^\/(?:teammate|tiravel)\/?\?/;

/** `takeShared` gives what other apps have shared, each thing once. */
export function usePhoneLine(
  host: TeammateHost,
  api: ServiceCall,
  cards: PhoneCards,
  takeShared: () => Promise<OutboxItem[]>,
): void {
  useEffect(() => {
    const addressed = parsePhoneIntent(location.search);
    stripIntentFromUrl();
    // An address that only names an ask is the thread's own matter.
    if (addressed?.action) cards.run(addressed);

    const look = (): void => {
      if (document.hidden) return;
      void takeShared().then(cards.showOutbox);
      void refreshDrawerGrant(api);
      void takeDrawerCounts();
    };
    look();
    void registerRichPush(api, nativeBridge);
    // What the phone's viewer doesn't take, the person gets as a file.
    if (nativeBridge.has('files.preview')) host.open ??= (file) => host.save(file);
    document.addEventListener('visibilitychange', look);
    const stops = [
      () => document.removeEventListener('visibilitychange', look),
      followWorkerAsks(cards.run),
      claimAppPaths((path) => {
        const intent = TEAMMATE_ADDRESS.test(path) ? parsePhoneIntent(path.replace(/^[^?]*/, '')) : null;
        cards.run(intent);
        return intent !== null;
      }),
      host.subscribe((event) => {
        if (event.type === 'update') cards.lookAgain(event.askId);
      }),
      attachNativePreview(host),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [host, api, cards, takeShared]);
}
