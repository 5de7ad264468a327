/** Puts blocks into the page that a script of their own draws, and loads that script into the frame. */
import { GALLERY_WORKSPACE, galleryAttributes } from '#shared/frame/gallery-config.ts';
import { DRAWN_BLOCKS, type DrawnBlockKind } from '#shared/page/drawn-blocks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { buildLiveDataSnippet } from '#shared/page/live-data.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import type { ToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { insertObject } from './media-commands.ts';

export const DRAWN_BLOCK_COMMANDS: ToolbarCommands = {
  /** The value is the workspace's slug. */
  insertGallery({ command, value }) {
    const block = document.createElement('div');
    const attributes = { ...galleryAttributes({ mode: 'all' }), [GALLERY_WORKSPACE]: value || null };
    for (const [name, text] of Object.entries(attributes)) if (text) block.setAttribute(name, text);
    insertDrawnBlock('gallery', block, command);
  },
  /** The value is the workspace's slug, and after a "|" the public id of a booking dataset. */
  insertBookingWidget({ command, value = '' }) {
    const [workspace = '', dataset] = value.split('|');
    const block = document.createElement('div');
    block.setAttribute('data-lumivex-card', 'booking');
    block.setAttribute(`data-lumivex-${dataset ? 'dataset' : 'booking'}-id`, dataset || workspace);
    insertDrawnBlock('booking', block, command);
  },
  /** The value is JSON: the id of the `source`, and its `values`. */
  insertLiveData({ command, value = '{}' }) {
    const { source, values } = JSON.parse(value) as { source?: string; values?: Record<string, string> };
    if (!source) return;
    const template = document.createElement('template');
    template.innerHTML = buildLiveDataSnippet(source, values ?? {});
    insertDrawnBlock('liveData', document.importNode(template.content.firstElementChild!, true), command);
  },
};

/** One undo step. `command` names it. */
export function insertDrawnBlock(kind: DrawnBlockKind, block: Element, command: string): void {
  if (blockedByReadOnly()) return;
  insertObject(block as HTMLElement, command);
  loadBlockScript(kind);
}

/** The page was served without it when it had no such block. */
function loadBlockScript(kind: DrawnBlockKind): void {
  const { scriptId, script } = DRAWN_BLOCKS[kind];
  if (document.getElementById(scriptId) || document.querySelector(`script[src="${script}"]`)) return;
  const el = document.createElement('script');
  el.id = scriptId;
  el.src = script;
  el.setAttribute(OVERLAY_ATTR, 'block');
  document.head.append(el);
}
