/** Blocks of the page whose own scripts draw them: their settings change here, and the scripts draw them anew. */
import { GALLERY_SINCE, type GalleryConfig, galleryAttributes } from '#shared/frame/gallery-config.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { DRAWN_BLOCKS } from '#shared/page/drawn-blocks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { pushElementReplace } from '../../core/operations/record-edit.ts';
import { elementAt } from '../blocks/chosen-blocks.ts';

export function rehydrateBookingWidgets(): void {
  const { __lumivexBookingRehydrate: rehydrate } = window as { __lumivexBookingRehydrate?: () => unknown };
  if (typeof rehydrate !== 'function') return;
  const failed = (error: unknown) => console.warn('[booking-rehydrate] failed:', (error as Error)?.message);
  try {
    Promise.resolve(rehydrate()).catch(failed);
  } catch (error) {
    failed(error);
  }
}

export function applyGalleryConfig({ value }: ToolbarAction): void {
  if (!value) return;
  try {
    const config = JSON.parse(value) as Partial<GalleryConfig>;
    const block = elementAt(config.cssSelector ?? '');
    if (!block) return;
    const before = block.outerHTML;
    configure(block, config);
    block.removeAttribute('data-lumivex-rendered');
    block.replaceChildren();
    pushElementReplace(block, before, undefined, 'Configure gallery');
    sendContentChanged(config.cssSelector!);
    runGalleryScriptAgain();
  } catch (error) {
    console.warn('[gallery-config] apply failed:', (error as Error)?.message);
  }
}

function configure(block: Element, config: Partial<GalleryConfig>): void {
  const isGrowing = config.mode === 'custom' && config.autoInclude;
  const attributes = {
    ...galleryAttributes(config),
    [GALLERY_SINCE]: isGrowing ? new Date().toISOString() : null,
  };
  for (const [name, value] of Object.entries(attributes)) {
    if (value === null) block.removeAttribute(name);
    else block.setAttribute(name, value);
  }
}

/** A script runs once for each element, so it gets a new one. */
function runGalleryScriptAgain(): void {
  const old = document.getElementById(DRAWN_BLOCKS.gallery.scriptId) as HTMLScriptElement | null;
  if (!old) return;
  const script = document.createElement('script');
  script.id = old.id;
  script.setAttribute(OVERLAY_ATTR, 'block');
  script.defer = true;
  script.src = `${old.src.split('?')[0]}?t=${Date.now()}`;
  old.replaceWith(script);
}
