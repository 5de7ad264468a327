// What a page's frame is told so that it shows the film of an explainer.
import type { MotionEmbedPayload } from '#shared/motion/embed-payload.ts';
import type { PlacedFilm } from '#shared/service/explainers.ts';

export interface PlacedVideo extends PlacedFilm {
  explainerPath: string;
}

export interface EmbedPlace {
  /** The language of the interface. */
  uiLang: string;
  /** For an explainer without a title of its own. */
  title?: string;
  anchorEleId?: string;
  targetEleId?: string;
  useCaret?: boolean;
}

export function embedCommandValue(video: PlacedVideo, place: EmbedPlace): string {
  const { refs, key8, explainerPath, lang = 'en' } = video;
  const { anchorEleId, targetEleId, useCaret } = place;
  const payload: MotionEmbedPayload = {
    refs,
    key8,
    explainerPath,
    lang,
    langLabel: languageLabel(lang, place.uiLang),
    title: (video.title || place.title || '').trim(),
    ...(anchorEleId && { anchorEleId }),
    ...(targetEleId && { targetEleId }),
    ...(useCaret && { useCaret }),
  };
  return JSON.stringify(payload);
}

/** As people who read `uiLang` call the language. */
export function languageLabel(lang: string, uiLang: string): string {
  try {
    return new Intl.DisplayNames([uiLang, 'en'], { type: 'language' }).of(lang) ?? lang;
  } catch {
    return lang;
  }
}
