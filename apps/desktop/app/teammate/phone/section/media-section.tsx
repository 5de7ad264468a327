// The phone's own photos and videos that fit what the person types.
import { type ReactNode, useEffect, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { shellPlatform } from '../../../core/phone/share-and-touch.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { phoneLearn } from '../../learning/photos/phone-learn.ts';
import { deviceWord } from '../../settings/this-device/phone-model-row.tsx';
import { usePhoneModel } from '../model/use-phone-model.ts';
import { shellPhotosBridge } from '../native/phone-shell.ts';
import { phonePhotos } from '../search/photos-access.ts';
import { isGranted, sectionView } from '../search/section-view.ts';
import { ModelAsks } from './model-asks.tsx';
import { PhotoResults } from './photo-results.tsx';
import './media-section.css';
import { usePhoneLearn } from './use-phone-learn.ts';
import { usePhotoSearch } from './use-photo-search.ts';
import { usePhotoStatus } from './use-photo-status.ts';

export function PhoneMediaSection({ query }: { query: string }): ReactNode {
  const { t, locale } = useTranslation();
  // Made once in the state initializer, so the object stays the same between renders and effects
  // that depend on it, such as those of the info panel, don't run again each time.
  const [photos] = useState(() => phonePhotos(shellPhotosBridge()));
  const { status, isChanging, authorize, lookAgain } = usePhotoStatus(photos);
  const platform = shellPlatform() ?? 'ios';
  // Needs both the phone's ability to search and the person's leave. The learning lane, the search
  // and the model are all given this one answer.
  const canSearch = photos.available() && isGranted(status);
  const lane = usePhoneLearn(phoneLearn, platform, canSearch, query, status?.access ?? null);
  const { found, hasFailed } = usePhotoSearch({ photos, query, canSearch, isChanging, locale, platform, lane });
  const model = usePhoneModel(canSearch);
  const { meaning } = model;
  useEffect(() => {
    // Looks at the status again when the model's state changes, because `sectionView` takes
    // `meaning` from the status and not from the model. Null means that there is no state to react
    // to yet.
    if (meaning !== null) lookAgain();
  }, [meaning, lookAgain]);
  const read = found?.read;
  // Before a search has answered, `hits` is null and the other defaults describe a complete one,
  // so nothing is marked as partial too early.
  const view = sectionView({
    status,
    query,
    hits: found?.hits ?? null,
    partial: read?.partial ?? false,
    whole: read?.whole ?? true,
    modelComing: model.coming,
    pictureWords: Boolean(read?.ask.text),
  });
  const { show, limited, reading, paused } = view;
  // A failed search may leave no hits, which alone would hide the section; `hasFailed` keeps it up
  // so that the message can be seen. The return stands after the hooks, which React needs to be
  // called in the same order on each render.
  if (show.kind === 'hidden' && !hasFailed) return null;

  const device = t(`teammatePhoneMedia.device.${deviceWord(platform, navigator)}`);
  // Puts the device's name into each text, so single calls add only what is special to them, such
  // as the counts `read` and `of`.
  const words = (key: string, more = {}): string => t(`teammatePhoneMedia.${key}`, { device, ...more });
  return (
    <section className="ph-section" aria-label={words('title')} data-testid="phone-media">
      <h3>{words('title')}</h3>
      {hasFailed && <p role="status">{words('failed')}</p>}
      {show.kind === 'ask' && (
        <div className="ph-ask">
          <p>{words('ask')}</p>
          <Button look="primary" testId="phone-media-allow" onClick={() => void authorize()}>
            {words('allow')}
          </Button>
        </div>
      )}
      {show.kind === 'off' && <p>{words('off')}</p>}
      {show.kind === 'preparing' && !view.pictureWaiting && <p role="status">{words('preparing')}</p>}
      {show.kind === 'none' && <p role="status">{words(show.partial ? 'nonePartial' : 'none')}</p>}
      {show.kind === 'reading' && <p role="status">{words('reading', { read: show.read, of: show.of })}</p>}
      {show.kind === 'results' && (
        <>
          <PhotoResults photos={photos} found={found!} meaningReady={view.meaning === 'ready'} lane={lane} />
          {show.partial && <p>{words('partial')}</p>}
          {reading && <p>{words('reading', { read: reading.read, of: reading.of })}</p>}
        </>
      )}
      {paused && reading && <p>{words(`paused.${paused}`)}</p>}
      {limited && <p>{words('limited')}</p>}
      {view.pictureWaiting && <ModelAsks model={model} device={device} />}
    </section>
  );
}
