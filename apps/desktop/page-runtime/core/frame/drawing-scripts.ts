import { ENSURED_BOOT_ATTR, LX_RUNTIME_LIB_SRCS } from '#shared/documents/form-markup.ts';
import { MOTION_PLAYER_FILES } from '#shared/motion/explainer/player-files.ts';
import { DRAWN_BLOCKS } from '#shared/page/drawn-blocks.ts';
import { OVERLAY_ATTR, PRELOAD_ATTR } from '#shared/page/editor-marks.ts';
import { isProgramType } from '#shared/page/source-marks.ts';

/** Whether the page has scripts of its own, which may have drawn in it. */
export function drawsItself(): boolean {
  return isOneGone || programsIn(document).some((script) => !script.matches(DRAWS_NOTHING));
}

/** Tells of the page as its file has it: a script can take itself out once it has drawn. */
export function noteScripts(file: Document): void {
  isOneGone = programsIn(file).length > programsIn(document).length;
}

let isOneGone = false;

/** This runtime, and the comments. */
const OURS = `[${PRELOAD_ATTR}], [${OVERLAY_ATTR}]`;

function programsIn(page: Document): HTMLScriptElement[] {
  return [...page.scripts].filter((script) => isProgramType(script.type) && !script.matches(OURS));
}

/**
 * The program's own: the one that sends a page's answers, what draws beside the text in elements of its own, and what
 * presents a deck or plays an explainer, which leave the page alone while it is edited.
 */
const DRAWS_NOTHING = [
  `[${ENSURED_BOOT_ATTR}]`,
  '[src^="/static/presentation/presentation-widget"]',
  `[src="${MOTION_PLAYER_FILES.icons}"]`,
  `[src="${MOTION_PLAYER_FILES.script}"]`,
  '[src^="/static/lx-audio-runtime"]',
  ...Object.values(DRAWN_BLOCKS).map(({ script }) => `[src="${script}"]`),
  ...LX_RUNTIME_LIB_SRCS.map((src) => `[src="${src}"]`),
].join(',');
