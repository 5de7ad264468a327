// Calls that the business misses can go to the phone that hears of its bookings. How that is set depends on who provides
// the line.
import { type ReactNode, useState } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { ProviderTile } from './provider-tile.tsx';

/** By the provider. */
export const FORWARDING_STEP_COUNT = { mobile: 3, landline: 3, office: 3 } as const;
/**
 * Taken from the keys of the counts, so a provider added there also gets a tile in CallForwarding
 * and needs texts under its own key.
 */
export type ForwardingProvider = keyof typeof FORWARDING_STEP_COUNT;

export interface ForwardingStep {
  title: string;
  body: string;
}

/** `target` is the phone that takes the calls. */
export function buildForwardingCopy(
  provider: ForwardingProvider,
  target: string,
  t: Translate,
): ForwardingStep[] {
  // The count alone decides which texts are looked up: `at` runs from 0 and the keys from 1, so
  // mobile with 3 reads `mobile.1` to `mobile.3`. Raising a count needs a title and a body for the
  // new number.
  return Array.from({ length: FORWARDING_STEP_COUNT[provider] }, (_, at) => {
    const key = `booking.setup.forwarding.${provider}.${at + 1}`;
    // CallForwarding uses the titles as React keys, so those of one provider have to differ.
    return { title: t(`${key}.title`, { target }), body: t(`${key}.body`, { target }) };
  });
}

/**
 * Null, undefined and an empty `phone` count alike as none: the tiles say so, yet the steps still
 * open, with a general wording in place of the number.
 */
export function CallForwarding({ phone }: { phone: string | null | undefined }): ReactNode {
  const { t } = useTranslation();
  // One provider at most is open; pressing it again sets null and hides the steps.
  const [open, setOpen] = useState<ForwardingProvider | null>(null);
  const providers = Object.keys(FORWARDING_STEP_COUNT) as ForwardingProvider[];
  return (
    <div className="bk-forwarding">
      <p>{t('booking.setup.forwarding.lede')}</p>
      <div className="bk-tiles">
        {providers.map((provider) => (
          <ProviderTile
            key={provider}
            name={t(`booking.setup.forwarding.${provider}`)}
            connectedLabel={t('booking.setup.forwarding.ready')}
            notConnectedLabel={t('booking.setup.forwarding.noPhone')}
            active={open === provider}
            connected={Boolean(phone)}
            testId={`forwarding-${provider}`}
            onClick={() => setOpen(open === provider ? null : provider)}
          />
        ))}
      </div>
      {open && (
        <ol>
          {buildForwardingCopy(open, phone || t('booking.setup.forwarding.target'), t).map(
            ({ title, body }) => (
              <li key={title}>
                <strong>{title}</strong>
                <span>{body}</span>
              </li>
            ),
          )}
        </ol>
      )}
    </div>
  );
}
