// What everything that builds an element for a page is told.
import type { ElementSurface } from '#shared/page/making/element-job.ts';

export interface ElementBuildOptions {
  /** Lower-case letters, digits and hyphens: it goes into class names and ids. */
  id: string;
  /** The language of the element's words. */
  lang: string;
  surface: ElementSurface;
}
