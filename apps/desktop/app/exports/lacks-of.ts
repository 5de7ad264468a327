import type { LeftOut } from '#shared/exports/export-route.ts';
import { translateStandalone as t } from '../core/words/translate.ts';

/** What a made file lacks of its page, for a sentence that says so; empty when it is whole. */
export function lacksOf({ slides, pictures, media, forms }: LeftOut): string {
  const lacks = [
    slides && t('export.lacks.slides', { count: slides }),
    pictures && t('export.lacks.pictures', { count: pictures }),
    media && t('export.lacks.media', { count: media }),
    forms && t('export.lacks.forms', { count: forms }),
  ];
  return lacks.filter(Boolean).join(', ');
}
