/** The sheet in which a cover is chosen: one of the painted ones, or a picture of one's own. */
import { DOC_COVER_ATTR, DOC_COVER_HIDDEN_ATTR } from '#shared/documents/document-markup.ts';
import { DOC_COVERS } from '#shared/page/format/document-values.ts';
import { h, tkButton } from '../../core/tool-kit/tool-elements.ts';
import { openToolPopover, type PopoverPlace, type ToolPopover } from '../../core/tool-kit/tool-popover.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss, tkCss, toolSize } from '../../core/tool-kit/tool-styles.ts';
import { documentRoot } from '../../editing/session/document-places.ts';
import { artPaint, docCoverRect, paintStyles } from './band.ts';

export interface CoverChoice {
  /** Null takes the cover away. */
  pick(cover: string | null): void;
  upload(): void;
  /** Left out where nothing can be drawn. */
  draw?(): void;
  /** For the cover that shows: left out where it can't be done. */
  frame?(): void;
  fold?(): void;
  closed(): void;
}

/**
 * Opens the popover first, then fills it and places it again. Picking a tile leaves it open so
 * that several covers can be tried, while framing, folding and removing close it. What the caller
 * leaves out of the choice gets no button.
 */
export function openCoverChooser(choice: CoverChoice): ToolPopover {
  const { pick, upload, draw, closed } = choice;
  defineToolCss('doc-cover-chooser', LOOK);
  const root = documentRoot();
  const chosen = root?.getAttribute(DOC_COVER_ATTR);
  const sheet = openToolPopover({
    className: 'dcc',
    overlay: 'doc-cover-chooser',
    role: 'dialog',
    ariaLabel: tr('toolDialogs.docCover.title'),
    keepCaret: false,
    place: besideBand,
    closeOnEscape: true,
    closeOnOutsidePress: true,
    onClose: closed,
  });
  const tiles = h('div', 'dcc-tiles');
  for (const name of DOC_COVERS) {
    const tile = h('button', 'dcc-tile');
    // A name without art still gets a tile that can be picked; it is only left unpainted.
    const paint = artPaint(name);
    tile.type = 'button';
    tile.title = tr(`toolDialogs.docCover.${name}`);
    tile.setAttribute('aria-label', tile.title);
    tile.setAttribute('aria-pressed', String(name === chosen));
    if (paint) tkCss(tile, paintStyles(paint));
    tile.addEventListener('click', () => {
      // The sheet isn't built anew after a pick, so the pressed mark is moved by hand.
      for (const each of tiles.children) each.setAttribute('aria-pressed', String(each === tile));
      pick(name);
    });
    tiles.append(tile);
  }
  const foot = h('div', 'dcc-foot');
  foot.append(tkButton({ label: tr('toolDialogs.docCover.upload'), onClick: upload }));
  if (draw) foot.append(tkButton({ label: tr('toolDialogs.docCover.draw'), onClick: draw }));
  for (const name of ['frame', 'fold'] as const) {
    // Framing and folding need a cover that shows, so they are skipped without one even if the
    // caller passed them.
    const run = chosen ? choice[name] : undefined;
    if (!run) continue;
    const leave = () => {
      // Closed before the action runs, so the sheet is out of the way when the band is framed or
      // folded.
      sheet.close();
      run();
    };
    foot.append(tkButton({ kind: 'ghost', label: tr(`toolDialogs.docCover.${name}`), onClick: leave }));
  }
  // A folded cover can be removed as well, although none shows at that moment.
  if (chosen || root?.hasAttribute(DOC_COVER_HIDDEN_ATTR)) {
    const remove = () => {
      sheet.close();
      pick(null);
    };
    foot.append(tkButton({ kind: 'ghost', label: tr('toolDialogs.docCover.remove'), onClick: remove }));
  }
  sheet.el.append(tiles, foot);
  // The popover was opened empty. Its height is only right now that tiles and buttons are in, and
  // besideBand needs it to keep the sheet within the window.
  sheet.place();
  // Focus starts on the cover in use, else on the first tile, and must not scroll the document
  // under the sheet.
  (tiles.querySelector<HTMLElement>('[aria-pressed="true"]') ?? tiles.querySelector('button'))?.focus({
    preventScroll: true,
  });
  return sheet;
}

/** Below the band's right end, or where it would be. */
function besideBand(el: HTMLElement): PopoverPlace | null {
  const band = docCoverRect();
  const { width, height } = toolSize(el);
  // A sheet 344 wide at a band ending at 1000 has its right edge at 986 and its left at 642.
  // Without a band it is centred, 96 from the top.
  const right = band ? band.right - 14 : innerWidth / 2 + width / 2;
  const top = band ? band.bottom + 8 : 96;
  return {
    left: Math.max(8, Math.min(right - width, innerWidth - width - 8)),
    top: Math.max(8, Math.min(top, innerHeight - height - 8)),
    origin: '100% 0',
  };
}

const LOOK = `
.dcc { width: 344px; padding: 12px; }
.dcc-tiles { display: grid; grid-template-columns: repeat(4, 1fr); gap: 8px; }
.dcc-tile { display: block; height: 48px; padding: 0; border: 0; border-radius: var(--ds-radius-s); cursor: pointer; box-shadow: inset 0 0 0 1px #0000001a; }
.dcc-tile:hover { box-shadow: inset 0 0 0 1px #0000001a, 0 0 0 2px var(--ds-line-strong); }
.dcc-tile[aria-pressed="true"] { box-shadow: 0 0 0 2px var(--ds-raised), 0 0 0 4px var(--ds-accent); }
.dcc-foot { display: flex; flex-wrap: wrap; gap: 8px; margin-top: 12px; }
`;
