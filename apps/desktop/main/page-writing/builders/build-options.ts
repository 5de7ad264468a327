// What everything that builds an element for a page is told.
import type { ElementSurface } from '#shared/page/making/element-job.ts';

export interface ElementBuildOptions {
  /** Lower-case letters, digits and hyphens: it goes into class names and ids. */
  id: string;
  /** The language of the element's words. */
  lang: string;
  surface: ElementSurface;
  /** The room that it has on a slide, in pixels. */
  spot?: { w: number; h: number };
}

/** The accent of the page that the element stands on. Without one it is ours, nearer to the colour of the words. */
export const PAGE_ACCENT =
  'var(--lx-doc-link,var(--lx-slide-accent,color-mix(in oklab,#0c716b 66%,currentColor)))';
