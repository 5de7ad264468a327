// One line that leads into the phone's app; nothing where there is none.
import { Smartphone } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { type AppOffer, appOffer, openTheApp } from './app-offer.ts';

export function AppOfferLine(): ReactNode {
  const { t } = useTranslation();
  const [offer, setOffer] = useState<AppOffer | null>(null);
  const [isBusy, setBusy] = useState(false);
  // The braceless `void` keeps the promise from being returned, since React takes what an effect
  // returns for its cleanup. Until the offer arrives, and where it is null, nothing is drawn.
  useEffect(() => void appOffer().then(setOffer), []);
  if (!offer) return null;
  const open = async (): Promise<void> => {
    setBusy(true);
    await openTheApp(offer);
    // Going to another address doesn't end this script at once, and a link into an app may leave
    // the page standing, so the button is freed again.
    setBusy(false);
  };
  return (
    <Button look="outline" busy={isBusy} testId="app-offer" onClick={() => void open()}>
      {!isBusy && <Smartphone size={16} aria-hidden="true" />}
      {t('appOffer.open')}
    </Button>
  );
}
