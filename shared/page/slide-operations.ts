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

/** What stands left in layouts stands right in a language that is read from there. */
export function mirroredBoxes(html: string): string {
  return html.replace(BOX_PLACE, (_, start, left, between, width) => {
    const other = Math.round((100 - Number(left) - Number(width)) * 100) / 100;
    return `${start}left:${other}%${between}width:${width}%`;
  });
}

const BOX_PLACE =
  /(\sdata-lumivex-box\b[^>]*\sstyle="[^"]*?)\bleft:\s*([\d.]+)%([^"]*?;\s*)width:\s*([\d.]+)%/g;

const TITLE = 'left:6%;top:9%;width:88%;height:16%';

/** In the order in which they are offered. */
export const SLIDE_LAYOUTS: readonly SlideLayout[] = [
  contractLayout('title'),
  contractLayout('title-body'),
  {
    id: 'two-content',
    html: slide(
      '',
      box(TITLE, '<h2></h2>') +
        box('left:6%;top:30%;width:41%;height:60%', '<ul><li></li></ul>') +
        box('left:53%;top:30%;width:41%;height:60%', '<ul><li></li></ul>'),
    ),
  },
  {
    id: 'section',
    html: slide(
      'section',
      box('left:6%;top:42%;width:76%;height:34%', '<h1></h1>') +
        box('left:6%;top:80%;width:60%;height:12%', '<p></p>'),
    ),
  },
  {
    id: 'picture',
    html: slide(
      'picture',
      box('left:6%;top:9%;width:38%;height:26%', '<h2></h2>') +
        box('left:6%;top:40%;width:38%;height:50%', '<p></p>') +
        box('left:50%;top:0%;width:50%;height:100%', '<figure data-lumivex-placeholder="image"></figure>'),
    ),
  },
  {
    id: 'number',
    html: slide(
      'number',
      box('left:5.4%;top:20%;width:88%;height:36%', '<h1 data-lx-placeholder="123"></h1>') +
        box('left:6%;top:66%;width:56%;height:24%', '<p></p>'),
    ),
  },
  {
    id: 'quote',
    html: slide(
      'quote',
      box('left:10%;top:8%;width:78%;height:56%', '<blockquote><p></p></blockquote>') +
        box('left:10%;top:68%;width:60%;height:12%', '<p></p>'),
    ),
  },
  { id: 'title-only', html: slide('', box(TITLE, '<h2></h2>')) },
];

function contractLayout(id: string): SlideLayout {
  return PRESENTATION_V1.genSkeleton!.find((piece) => piece.id === id)!;
}

function slide(role: string, boxes: string): string {
  const says = role && ` data-slide-role="${role}"`;
  return `<section data-lumivex-slide data-lumivex-canvas${says}>${boxes}</section>`;
}

function box(place: string, content: string): string {
  return `<div data-lumivex-box style="${place}">${content}</div>`;
}
