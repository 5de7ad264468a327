/**
 * The tool at the head of a document. A chip offers a cover where the pointer is over the empty room above the title, and
 * changes the one that is there. The shell stores the pictures and answers through the tool's controller.
 */
import {
  DOC_COVER_ATTR,
  DOC_COVER_HIDDEN_ATTR,
  DOC_COVER_SRC_ATTR,
} from '#shared/documents/document-markup.ts';
import { DOC_COVER_IMAGE } from '#shared/page/format/document-values.ts';
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import { tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { tkCss, toolSize } from '../../core/tool-kit/tool-styles.ts';
import { readAsDataUrl } from '../../editing/pictures/media-upload.ts';
import { documentRoot } from '../../editing/session/document-places.ts';
import { chooseFile } from '../media/choose-file.ts';
import {
  artPaint,
  bandPaint,
  type CoverPaint,
  docCoverRect,
  isPaged,
  picturePaint,
  roomAboveTitle,
} from './band.ts';
import { type BriefProblem, openCoverBrief } from './brief.ts';
import { type BusyKind, type CoverBusy, showBusy } from './busy.ts';
import { openCoverChooser } from './chooser.ts';
import { actionButton } from './cover-buttons.ts';
import {
  arrivalStyle,
  COVER_ARRIVING_ATTR,
  foldBox,
  foldFlight,
  hideFold,
  openFlight,
  showFold,
} from './fold.ts';
import { type CoverFraming, startFraming } from './framing.ts';

export interface CoverUpload {
  name: string;
  type: string;
  dataUrl: string;
}

/**
 * What the tool needs from its surroundings. Cover changes are asked for here, and the tool then
 * reads the result back from the document's attributes.
 */
export interface DocCoverAdapter {
  enabled(): boolean;
  toast(message: string): void;
  upload(picture: CoverUpload): void;
  /** Null while nothing can be drawn. */
  draw(): ((brief: string) => void) | null;
  /** For "image" with the picture's address; null takes the cover away. */
  apply(cover: string | null, source?: string): void;
  fold(): void;
  frame(frame: string): void;
}

export interface DocCoverTool {
  openAtCover(): void;
  /** The shell has stored a picture under this address. */
  generated(address: string): void;
  failed(reason: string): void;
  /** The cover was brought back from the fold, which stood here. */
  opened(fold: DOMRect | null): void;
  /** Looks again at what the document shows, on the next frame. */
  schedule(): void;
}

export const COVER_TYPES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif', 'image/avif'];
export const COVER_MAX_BYTES = 15 * 1024 * 1024;

/**
 * Keeps one set of states for the document: at most one chip, one framing and one wait. Events
 * only record something and call schedule; the next frame then compares the states with the
 * document and shows or hides what fits. Stored or drawn pictures come back through generated and
 * failed on the returned tool.
 */
export function installDocCoverTool(adapter: DocCoverAdapter): DocCoverTool {
  let chip: HTMLElement | null = null;
  // In window coordinates; null while the pointer is outside the frame.
  let pointer: { x: number; y: number } | null = null;
  let framing: CoverFraming | null = null;
  let busy: CoverBusy | null = null;
  // True while the chooser or the brief is open, which keeps a second one from opening.
  let isAsking = false;
  // Holds back syncFold during the flight, so the fold doesn't appear before the cover has landed
  // in it.
  let folding = false;
  let isScheduled = false;

  const schedule = () => {
    if (isScheduled) return;
    isScheduled = true;
    requestAnimationFrame(() => {
      // Cleared before the work, so a schedule() called during sync, for instance by a cancelled
      // framing, gets a frame of its own.
      isScheduled = false;
      sync();
      syncFold();
    });
  };
  document.addEventListener('pointermove', ({ clientX: x, clientY: y }) => follow({ x, y }), { passive: true });
  document.documentElement.addEventListener('pointerleave', () => follow(null));
  // Scroll events of inner elements don't bubble, so they are caught on the way down.
  document.addEventListener('scroll', schedule, { capture: true, passive: true });
  addEventListener('resize', schedule);

  function follow(at: typeof pointer): void {
    pointer = at;
    schedule();
  }

  // The states are tried in order of rank: framing, then an open sheet or a wait, then the
  // pointer. The overlays move first, since scrolling may have shifted the band under them.
  function sync(): void {
    busy?.place();
    framing?.place();
    if (framing) {
      hideChip();
      // Framing makes sense only for a picture, so it is cancelled if the cover becomes another
      // kind or the tool is turned off meanwhile.
      if (!adapter.enabled() || !isPicture()) framing.cancel();
      return;
    }
    if (isAsking || busy) {
      // Under an open sheet without a wait, the chip stays just as it was.
      if (busy) hideChip();
      return;
    }
    const band = adapter.enabled() ? docCoverRect() : null;
    const room = adapter.enabled() && !band ? roomAboveTitle() : null;
    // The chip itself counts as part of the area, so it doesn't vanish when the pointer moves onto
    // an edge that sticks out. The empty room is widened too: from x 100 and 600 wide it reaches
    // from 76 to 700.
    if (band && (isOnChip() || holds(band))) showChip('change', band);
    else if (room && (isOnChip() || holds(new DOMRect(room.x - 24, room.y, room.width + 24, room.height + 8))))
      showChip('add', room);
    else hideChip();
  }

  function holds({ left, right, top, bottom }: DOMRect): boolean {
    return (
      pointer !== null && pointer.x >= left && pointer.x <= right && pointer.y >= top && pointer.y <= bottom
    );
  }

  function isOnChip(): boolean {
    return chip !== null && holds(chip.getBoundingClientRect());
  }

  function showChip(kind: 'add' | 'change', at: DOMRect): void {
    // The kind includes whether the cover is a picture, because the frame button depends on it.
    // While it stays the same, the chip is kept and only moved.
    const shown = `${kind} ${isPicture()}`;
    if (chip?.dataset.kind !== shown) {
      hideChip();
      chip = tkRoot('lxk-cover', 'doc-cover-chip');
      chip.dataset.kind = shown;
      if (kind === 'add') chip.append(actionButton('add', add));
      else {
        chip.append(actionButton('change', openAtCover));
        if (isPicture()) chip.append(actionButton('frame', beginFraming));
        if (!isPaged()) chip.append(actionButton('fold', () => void foldAway()));
      }
      document.body.append(chip);
    }
    // The chip must be in the document before it can be measured. For a band ending at 1000 and
    // 300, a chip of 200 by 32 goes to 786 and 254.
    const { width, height } = toolSize(chip!);
    const [left, top] =
      kind === 'add'
        ? [at.left - 8, at.top + (at.height - height) / 2]
        : [at.right - 14 - width, at.bottom - 14 - height];
    tkCss(chip!, { left: `${Math.round(left)}px`, top: `${Math.round(top)}px` });
  }

  function hideChip(): void {
    chip?.remove();
    chip = null;
  }

  function add(): void {
    // A folded cover is brought back by its name; only without one is a new cover asked for. The
    // chooser waits a frame so that the change can be laid out before the sheet looks for the
    // band.
    adapter.apply(documentRoot()?.getAttribute(DOC_COVER_HIDDEN_ATTR) ?? '');
    requestAnimationFrame(openAtCover);
  }

  function openAtCover(): void {
    if (!adapter.enabled() || isAsking || busy || framing) return;
    isAsking = true;
    const draw = adapter.draw();
    const sheet = openCoverChooser({
      pick: (cover) => {
        adapter.apply(cover);
        // A new cover can make the band appear or move, so the sheet is placed again once it is
        // laid out.
        if (cover) requestAnimationFrame(() => sheet.place());
      },
      upload: () => chooseUpload(() => sheet.close()),
      ...(isPicture() && { frame: beginFraming }),
      ...(!isPaged() && { fold: () => void foldAway() }),
      ...(draw && {
        draw() {
          // Closing clears isAsking, and askForBrief sets it again. The other way round, the flag
          // would be false with the brief open.
          sheet.close();
          askForBrief('');
        },
      }),
      closed() {
        isAsking = false;
        schedule();
      },
    });
  }

  function chooseUpload(closeChooser: () => void): void {
    chooseFile('doc-cover-file', COVER_TYPES.join(','), async (file) => {
      // Checked again here because the filter of a file dialog doesn't bind the user. A refused
      // file leaves the chooser open; the size limit itself, 15,728,640 bytes, is still accepted.
      if (!COVER_TYPES.includes(file.type)) return adapter.toast(tr('toolDialogs.docCover.uploadNotImage'));
      if (file.size > COVER_MAX_BYTES) return adapter.toast(tr('toolDialogs.docCover.uploadTooBig'));
      closeChooser();
      startBusy('', 'upload');
      try {
        // When this succeeds the wait goes on, until generated or failed ends it.
        adapter.upload({ name: file.name, type: file.type, dataUrl: await readAsDataUrl(file) });
      } catch {
        endBusy();
        adapter.toast(tr('toolDialogs.docCover.uploadFailed'));
      }
    });
  }

  function askForBrief(brief: string, problem?: BriefProblem): void {
    // Asked for anew, because drawing may have become impossible since the chooser opened. In that
    // case no dialog appears.
    const draw = adapter.draw();
    if (!draw || !adapter.enabled()) return;
    isAsking = true;
    openCoverBrief({
      brief,
      problem,
      draw(wanted) {
        // The wait must begin before the drawing is asked for: generated ignores an address that
        // arrives while nothing is awaited.
        startBusy(wanted);
        draw(wanted);
      },
      closed() {
        isAsking = false;
        schedule();
      },
    });
  }

  function startBusy(brief: string, kind: BusyKind = 'draw'): void {
    // A wait that is still running is ended first, or its overlay and timer would stay behind.
    endBusy();
    busy = showBusy(brief, kind);
    schedule();
  }

  function endBusy(): void {
    busy?.end();
    busy = null;
    schedule();
  }

  function beginFraming(): void {
    framing = startFraming((kept) => {
      framing = null;
      // Without a kept framing nothing is sent, so the stored one stays.
      if (kept) adapter.frame(kept);
      schedule();
    });
    schedule();
  }

  async function foldAway(): Promise<void> {
    // Place and paint are read before the fold is asked for, because the flight needs them and the
    // band may be gone afterwards. If either is missing, the cover folds without a flight.
    const band = docCoverRect();
    const paint = bandPaint();
    hideChip();
    folding = true;
    adapter.fold();
    if (band && paint) await foldFlight(paint, band, foldBox());
    folding = false;
    schedule();
  }

  function syncFold(): void {
    if (folding) return;
    const root = documentRoot();
    const hidden = root?.getAttribute(DOC_COVER_HIDDEN_ATTR);
    // The fold stands only for a hidden cover that has a name, while no cover shows, the document
    // isn't paged and the tool is on.
    const isFolded = hidden && !root!.hasAttribute(DOC_COVER_ATTR) && !isPaged() && adapter.enabled();
    const paint = isFolded ? hiddenPaint(root!, hidden) : null;
    if (!paint) hideFold();
    else {
      showFold(hidden!, paint, () => {
        // Measured before the cover comes back, since opened() hides the fold and the flight
        // starts from where it stood.
        const box = foldBox();
        adapter.apply(hidden!);
        tool.opened(box);
      });
    }
  }

  const tool: DocCoverTool = {
    openAtCover,
    schedule,
    generated(address) {
      if (!busy) return;
      // Remembers this very wait. If another has replaced it by the time the picture loads, the
      // picture is dropped.
      const waiting = busy;
      if (!address || !URL.canParse(address, document.baseURI)) {
        endBusy();
        askForBrief(waiting.brief, 'failed');
        return;
      }
      const picture = new Image();
      // Runs on load, on error or after 8 seconds, whichever is first, so a slow picture can't
      // hold up the cover for longer.
      const show = () => {
        clearTimeout(timer);
        if (busy !== waiting) return;
        // After the time limit the picture may still load; without this the cover would be applied
        // a second time.
        picture.onload = picture.onerror = null;
        adapter.apply(DOC_COVER_IMAGE, address);
        // The overlay stays one frame longer so that the new cover can be in place beneath it.
        requestAnimationFrame(() => busy === waiting && endBusy());
      };
      const timer = setTimeout(show, LOADS_MS);
      picture.onload = picture.onerror = show;
      picture.src = new URL(address, document.baseURI).href;
    },
    failed(reason) {
      // Read before endBusy, which clears them. With no wait running, the failure is treated as a
      // drawing with an empty brief. A failed drawing reopens the dialog with its words kept; an
      // upload only gets a message.
      const { kind, brief } = busy ?? { kind: 'draw', brief: '' };
      endBusy();
      if (kind === 'upload' || reason === 'upload') adapter.toast(tr('toolDialogs.docCover.uploadFailed'));
      else askForBrief(brief, reason === 'veto' ? 'veto' : 'failed');
    },
    async opened(fold) {
      hideFold();
      const root = documentRoot();
      const band = docCoverRect();
      const paint = bandPaint();
      // Without a band to land on, or when reduced motion is preferred, the cover is simply there.
      if (!root || !band || !paint || prefersReducedMotion()) return;
      arrivalStyle();
      root.setAttribute(COVER_ARRIVING_ATTR, '');
      await openFlight(paint, fold, band);
      // The mark stays on the root with a new value, so the styles can tell the flight from the
      // landing.
      root.setAttribute(COVER_ARRIVING_ATTR, 'landed');
    },
  };
  // The first look needs no pointer: a document whose cover is already folded shows its fold at
  // once.
  schedule();
  return tool;
}

const LOADS_MS = 8000;

function isPicture(): boolean {
  return documentRoot()?.getAttribute(DOC_COVER_ATTR) === DOC_COVER_IMAGE;
}

/**
 * A picture is found by its stored address, a painted cover by its name. Null from either makes
 * syncFold hide the fold.
 */
function hiddenPaint(root: Element, name: string): CoverPaint | null {
  return name === DOC_COVER_IMAGE ? picturePaint(root.getAttribute(DOC_COVER_SRC_ATTR) ?? '') : artPaint(name);
}
