// Pictures that lead somewhere. On a slide they are a part of what lies behind its texts, and a place to press on lies over each.
import { LIFTED_ATTR, type LinkedPicture } from '../../deck/composition.ts';
import { visible } from './element-tests.ts';
import { linkOf } from './word-look.ts';

const LIFTED = `[${LIFTED_ATTR}]`;
const MOST_LINKS = 500;

/** To be called when the texts have been lifted: theirs are links of their own. */
export function linkedPictures(): LinkedPicture[] {
  return [...document.querySelectorAll('a[href]')].slice(0, MOST_LINKS).flatMap((link) => {
    const address = linkOf(link);
    if (!address || link.closest(LIFTED) || link.querySelector(LIFTED) || !visible(link)) return [];
    // A link is no higher than its line, whatever it holds.
    const boxes = [link, ...link.children].flatMap((part) =>
      // One that only passes on what it holds is nowhere itself.
      part.getClientRects().length > 0 ? [part.getBoundingClientRect()] : [],
    );
    const [left, top] = [Math.min(...boxes.map((box) => box.left)), Math.min(...boxes.map((box) => box.top))];
    const w = Math.max(...boxes.map(({ right }) => right)) - left;
    const h = Math.max(...boxes.map(({ bottom }) => bottom)) - top;
    return w > 1 && h > 1 ? [{ link: address, box: { x: left + scrollX, y: top + scrollY, w, h } }] : [];
  });
}
