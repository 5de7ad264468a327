/** Gives the block around a picture the picture's own form, on a canvas and on a grid. */
import { writeStyle } from '#shared/page/dom/written-style.ts';
import { gridLineOffsets } from '../grid/grid-lines.ts';
import { applyGridPlacement, gridChannelFor, readGridPlacement } from '../grid/grid-placement.ts';
import { layoutContextFor } from '../layout-contexts.ts';

/** At once, or when the picture has come; `later` then hears of it. */
export function sizeImageBlockToAspect(img: HTMLImageElement, figure: HTMLElement, later = () => {}): void {
  // A picture that failed to load is also `complete`, but its natural width is 0, so it waits for
  // a later load instead.
  if (img.complete && img.naturalWidth) {
    size(img, figure);
    return;
  }
  const onLoad = () => {
    size(img, figure);
    later();
  };
  img.addEventListener('load', onLoad, { once: true });
}

const PHONE_COLUMNS = '1/9';

function size(img: HTMLImageElement, figure: HTMLElement): void {
  const context = layoutContextFor(figure);
  const { naturalWidth: width, naturalHeight: height } = img;
  // Looked up at the time of sizing: a figure that has lost its parent before the load has no
  // context and stays as it is.
  if (!context || !width || !height) return;
  if (context.profile.coordinate === 'absolute-percent') {
    // It is as high as the picture until somebody sizes it, and then the picture fills it.
    fill(img, '100%');
    // Against an automatic height the picture's 100% counts as auto, which keeps its proportions;
    // it takes effect once the figure gets a height.
    writeStyle(figure, 'height', 'auto');
    writeStyle(figure, 'min-height', '');
  } else if (context.profile.coordinate === 'grid-cells') {
    placeOnGrid(figure, context.container, width, height);
    fill(img, 'auto');
  }
}

function fill(img: HTMLElement, height: string): void {
  writeStyle(img, 'display', 'block');
  writeStyle(img, 'width', '100%');
  writeStyle(img, 'height', height);
  writeStyle(img, 'max-width', 'none');
}

function placeOnGrid(figure: HTMLElement, grid: HTMLElement, width: number, height: number): void {
  const { cols, colPitch, rowPitch } = gridLineOffsets(grid);
  const columns = Math.max(1, cols.length - 1);
  const across = colPitch || grid.clientWidth / columns || 40;
  const all = grid.clientWidth || columns * across;
  // The picture's own width, held between 25% and 55% of the grid. With 12 columns of 80px, rows
  // of 40px and a 1600 by 900 picture, 528px are wanted, which makes 7 columns, 8 rows and columns
  // 4/11.
  const wanted = Math.max(all * 0.25, Math.min(width, all * 0.55));
  const span = Math.max(4, Math.min(columns - 2, Math.round(wanted / across)));
  const rows = Math.max(2, Math.round((span * across * height) / width / (rowPitch || 40)));
  // A figure already placed keeps its first row; only its columns are centred anew.
  const now = readGridPlacement(figure);
  const r1 = now?.r1 ?? 1;
  const c1 = Math.max(1, Math.round((columns - span) / 2) + 1);
  const channel = now ? gridChannelFor(figure, now) : { colVar: '--dx', rowVar: '--dy' };
  applyGridPlacement(figure, { c1, c2: c1 + span, r1, r2: r1 + rows }, channel);
  // A figure placed through other variables gets no `--mx` and `--my`.
  if (channel.colVar !== '--dx' || channel.rowVar !== '--dy') return;
  writeStyle(figure, '--mx', PHONE_COLUMNS);
  writeStyle(figure, '--my', `${r1}/${r1 + rows}`);
}
