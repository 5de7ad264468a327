/** Blocks of the page whose own scripts draw them: their settings change here, and the scripts draw them anew. */
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { pushElementReplace } from '../../core/operations/record-edit.ts';
import { elementAt } from '../blocks/chosen-blocks.ts';

const GALLERY_SCRIPT_ID = '__lumivex_gallery_script';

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

interface GalleryConfig {
  cssSelector?: string;
  mode?: string;
  folders?: string[];
  autoInclude?: boolean;
}

export function applyGalleryConfig({ value }: ToolbarAction): void {
  if (!value) return;
  try {
    const config = JSON.parse(value) as GalleryConfig;
    const block = elementAt(config.cssSelector ?? '');
    if (!block) return;
    const before = block.outerHTML;
    configure(block, config);
    block.removeAttribute('data-lumivex-rendered');
    block.replaceChildren();
    pushElementReplace(block, before, block.outerHTML, 'Configure gallery');
    sendContentChanged(config.cssSelector!);
    runGalleryScriptAgain();
  } catch (error) {
    console.warn('[gallery-config] apply failed:', (error as Error)?.message);
  }
}

function configure(block: Element, { mode, folders, autoInclude }: GalleryConfig): void {
  const set = (name: string, value: string | null) => {
    if (value === null) block.removeAttribute(`data-lumivex-gallery-${name}`);
    else block.setAttribute(`data-lumivex-gallery-${name}`, value);
  };
  const custom = mode === 'custom';
  block.setAttribute('data-lumivex-card', 'gallery');
  set('mode', custom ? 'custom' : 'all');
  set('folders', custom && folders?.length ? folders.join(',') : null);
  set('auto-include', custom ? String(Boolean(autoInclude)) : null);
  set('layout', 'grid');
}

/** A script runs once for each element, so it gets a new one. */
function runGalleryScriptAgain(): void {
  const old = document.getElementById(GALLERY_SCRIPT_ID) as HTMLScriptElement | null;
  if (!old) return;
  const script = document.createElement('script');
  script.id = GALLERY_SCRIPT_ID;
  script.defer = true;
  script.src = `${old.src.split('?')[0]}?t=${Date.now()}`;
  old.replaceWith(script);
}
