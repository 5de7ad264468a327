// What the address says about the open page beside its path: the slide of a deck and the view of its responses.
import { addressQuery, editQuery, leaveOverPlace } from './address-bar.ts';

const RESPONSES_PARAMS = ['responses', 'responsesTab', 'scope', 'response'];

/** The slide to show, counted from 0, or null. The address counts from 1. */
export function readDeckSlideParam(): number | null {
  const slide = Number.parseInt(addressQuery().get('slide') ?? '', 10);
  return Number.isFinite(slide) && slide >= 1 ? slide - 1 : null;
}

/** `slide` counts from 1; anything else takes the slide out of the address. */
export function writeDeckSlideParam(slide: number | null): void {
  editQuery((params) => {
    const next = slide !== null && slide > 0 ? String(slide) : null;
    if (params.get('slide') === next) return false;
    if (next) params.set('slide', next);
    else params.delete('slide');
    return true;
  });
}

export function stampResponsesViewOnUrl(): void {
  editQuery((params) => {
    if (params.has('responses')) return false;
    params.set('responses', '1');
    return true;
  });
}

export function stripResponsesViewFromUrl(): void {
  const strip = (params: URLSearchParams): boolean => {
    const there = RESPONSES_PARAMS.some((name) => params.has(name));
    for (const name of RESPONSES_PARAMS) params.delete(name);
    return there;
  };
  editQuery(strip, undefined, leaveOverPlace);
}
