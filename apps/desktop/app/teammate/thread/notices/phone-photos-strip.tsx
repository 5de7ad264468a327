// The phone's own photos and videos that match what the person asks others for.
import type { ReactNode } from 'react';
import { hasNativeCap, nativeInfo } from '../../../core/phone/bridge.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { PhoneMedia } from '../extensions/extension.ts';
import { phoneMedia } from '../extensions/registry.ts';

/** `query`: the words that are asked for; may be empty. */
export function PhonePhotosStrip({ query }: { query: string }): ReactNode {
  const media = phoneMedia();
  const canSearch = hasNativeCap('photos.search') && hasNativeCap('photos.status');
  return media && canSearch ? <Strip media={media} query={query} /> : null;
}

function Strip({ media, query }: { media: PhoneMedia; query: string }): ReactNode {
  const { t } = useTranslation();
  const isOpen = media.useGate(nativeInfo()?.shell ?? null);
  if (!isOpen) return <media.Before query={query} />;
  return (
    <>
      <media.Section query={query} />
      {query && <p className="tn-reading">{t('teammate.mydev.phoneLimit')}</p>}
    </>
  );
}
