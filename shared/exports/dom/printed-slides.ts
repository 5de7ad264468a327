// Slides on their way to paper, after `layOutSlides`. A slide that is painted smaller than it is would still take its full
// height, and run on to the next sheet: it is made smaller in earnest.
import { SLIDE_SELECTOR } from '../deck/composition.ts';

export function shrinkForPaper(): void {
  for (const slide of document.querySelectorAll<HTMLElement>(SLIDE_SELECTOR)) {
    const scale = /^scale\(([\d.]+)\)$/.exec(slide.style.transform)?.[1];
    if (!scale) continue;
    const styles = { transform: 'none', zoom: scale, 'margin-bottom': '0', 'margin-inline': 'auto' };
    for (const [name, value] of Object.entries(styles)) slide.style.setProperty(name, value, 'important');
  }
}
