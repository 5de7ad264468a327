import { keepLeadingLineFeeds } from '#shared/page/markup-tags.ts';

/** The element's markup in the form that operations carry: parsing it gives the same element again. */
export function opOuterHTML(el: Element): string {
  return keepLeadingLineFeeds(el.outerHTML);
}
