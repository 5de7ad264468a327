// What the phone knows of one photo or video.
import { type ReactNode, useEffect, useState } from 'react';
import { formatBytes } from '#shared/teammate/words/format-bytes.ts';
import { formatDateTime } from '../../../core/words/dates.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { Sheet } from '../../settings/sheets/sheet.tsx';
import { callCode, log } from '../native/phone-log.ts';
import type { PhoneMediaInfo } from '../search/photo-info.ts';
import type { PhonePhotos } from '../search/photos-access.ts';
import { decodedSize } from './decoded-size.ts';

export interface InfoPanelProps {
  /**
   * Only the two calls that are used here, so anything with `info` and `thumb` will do.
   */
  photos: Pick<PhonePhotos, 'info' | 'thumb'>;
  id: string;
  onClose(): void;
}

export function InfoPanel({ photos, id, onClose }: InfoPanelProps): ReactNode {
  const { t, locale } = useTranslation();
  // Null while the answer is awaited, 'none' once it is known that there is nothing to tell.
  // Keeping them apart stops the "none" text from showing during the wait.
  const [info, setInfo] = useState<PhoneMediaInfo | 'none' | null>(null);
  useEffect(() => {
    // Set by the cleanup, so an answer for an earlier id can't overwrite that of a later one or
    // arrive after the panel has closed.
    let isLeft = false;
    photos
      .info(id)
      .catch((error) => {
        // Caught before `then`, so a failed call turns into null and ends as 'none' instead of
        // leaving the panel waiting. Only the error's code is logged.
        log.warn('[phone-media] info not read', { code: callCode(error) });
        return null;
      })
      .then((told) => !isLeft && setInfo(told ?? 'none'));
    return () => {
      isLeft = true;
    };
  }, [photos, id]);
  // Loaded apart from the facts: either can show first, and one failing doesn't hold back the
  // other.
  const picture = usePicture(photos, id);
  return (
    <Sheet title={t('teammatePhoneMedia.info.title')} testId="phone-photo-info" onClose={onClose}>
      {picture && <img className="ph-large" {...picture} alt="" />}
      {info === 'none' && <p role="status">{t('teammatePhoneMedia.info.none')}</p>}
      {info !== null && info !== 'none' && (
        <dl className="ph-info">
          {factsOf(info, t, locale).map(([name, value]) => (
            <div key={name}>
              <dt>{t(`teammatePhoneMedia.info.${name}`)}</dt>
              <dd dir="auto">{value}</dd>
            </div>
          ))}
        </dl>
      )}
    </Sheet>
  );
}

/** With its size, so that nothing moves when it is drawn. */
function usePicture(photos: Pick<PhonePhotos, 'thumb'>, id: string) {
  // Source and size are set together, so the image isn't drawn before its width and height are
  // known.
  const [picture, setPicture] = useState<{ src: string; width: number; height: number } | null>(null);
  useEffect(() => {
    let isLeft = false;
    const load = async (): Promise<void> => {
      const src = `data:image/jpeg;base64,${await photos.thumb(id, { size: 'large' })}`;
      const { w: width, h: height } = await decodedSize(src);
      // `decodedSize` answers 0 by 0 instead of throwing, so a picture that can't be decoded is
      // left out without an error.
      if (!isLeft && width > 0) setPicture({ src, width, height });
    };
    // What arrives here is chiefly a failed `thumb` call, as decoding failures have already become
    // a size of zero.
    load().catch((error) => log.warn('[phone-media] picture not read', { code: callCode(error) }));
    return () => {
      isLeft = true;
    };
  }, [photos, id]);
  return picture;
}

/**
 * The names double as React keys and as the last part of the translation keys, so a new row needs
 * a text of the same name.
 */
function factsOf(info: PhoneMediaInfo, t: Translate, locale: string): [name: string, value: string][] {
  const { name, takenAt, place, albums, width, height, format, bytes, camera, lens, where } = info;
  const facts: [string, string | null][] = [
    ['name', name],
    ['taken', takenAt === null ? null : formatDateTime(takenAt, locale)],
    ['place', place],
    ['albums', albums.join(', ')],
    ['size', width && height ? `${width} × ${height}` : null],
    ['file', [format, bytes === null ? null : formatBytes(bytes, locale)].filter(Boolean).join(', ')],
    ['camera', [camera, lens].filter(Boolean).join(', ')],
    ['where', t(`teammatePhoneMedia.where.${where}`)],
  ];
  // Drops null and empty values alike: no albums join to an empty text, and a file with a size but
  // no format shows the size alone. Zero bytes still give a row, since `bytes` is tested against
  // null.
  return facts.filter((fact): fact is [string, string] => Boolean(fact[1]));
}
