// What the rail beside a deck asks of its slides, and the layouts that a new slide can begin with.
import { PRESENTATION_V1 } from './format/visual-contracts.ts';

/** On a slide that a presentation passes over. */
export const SKIP_ATTR = 'data-lx-skip';

/** What "rail:op" carries for slides, beside the index of the slide that it is about. */
export interface SlideOperations {
  /** Puts the slide on stage. */
  goto: undefined;
  /** A new slide with this layout stands at the index. */
  add: string;
  /** The copy stands behind the slide. */
  duplicate: undefined;
  delete: undefined;
  /** The index that the slide has afterwards. */
  move: number;
  /** True hides the slide from presentations. */
  skip: boolean;
  /** The class attribute of a slide whose look this one takes. */
  restyle: string;
  /** The slides in this markup stand at the index. */
  paste: string;
}

export type SlideOperation = keyof SlideOperations;

export interface SlideLayout {
  id: string;
  html: string;
}

/** In the order in which they are offered. */
export const SLIDE_LAYOUTS: readonly SlideLayout[] = [
  contractLayout('title'),
  contractLayout('title-body'),
  {
    id: 'two-content',
    html: slide(
      box('left:6%;top:8%;width:88%;height:16%', '<h2></h2>') +
        box('left:6%;top:28%;width:42%;height:62%', '<ul><li></li></ul>') +
        box('left:52%;top:28%;width:42%;height:62%', '<ul><li></li></ul>'),
    ),
  },
  {
    id: 'section',
    html: slide(
      box('left:8%;top:38%;width:84%;height:18%', '<h1></h1>') +
        box('left:8%;top:58%;width:60%;height:12%', '<p></p>'),
    ),
  },
  { id: 'title-only', html: slide(box('left:6%;top:8%;width:88%;height:16%', '<h2></h2>')) },
];

function contractLayout(id: string): SlideLayout {
  return PRESENTATION_V1.genSkeleton!.find((piece) => piece.id === id)!;
}

function slide(boxes: string): string {
  return `<section data-lumivex-slide data-lumivex-canvas>${boxes}</section>`;
}

function box(place: string, content: string): string {
  return `<div data-lumivex-box style="${place}">${content}</div>`;
}
