// What people have written about their pictures. On a slide these are parts of a larger one, which says it for them.
import type { DescribedPicture } from '../../deck/composition.ts';
import { spokenFor } from '../docx/pictures.ts';
import { visible } from './element-tests.ts';

const PICTURES = 'img, svg, canvas, video, [role="img"]';
const MOST = 500;

export function describedPictures(): DescribedPicture[] {
  const outermost = [...document.querySelectorAll(PICTURES)].filter(
    (element) => !element.parentElement?.closest(PICTURES),
  );
  return outermost.slice(0, MOST).flatMap((element) => {
    const says = visible(element) ? spokenFor(element) : '';
    const { left, top, width, height } = element.getBoundingClientRect();
    return says ? [{ says, box: { x: left + scrollX, y: top + scrollY, w: width, h: height } }] : [];
  });
}
