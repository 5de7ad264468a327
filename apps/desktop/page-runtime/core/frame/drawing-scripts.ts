import { ENSURED_BOOT_ATTR, LX_RUNTIME_LIB_SRCS } from '#shared/documents/form-markup.ts';
import { MOTION_PLAYER_FILES } from '#shared/motion/explainer/player-files.ts';
import { DRAWN_BLOCKS } from '#shared/page/drawn-blocks.ts';
import { OVERLAY_ATTR, PRELOAD_ATTR } from '#shared/page/editor-marks.ts';
import { isProgramType } from '#shared/page/source-marks.ts';

/** Whether the page has scripts of its own, which may have drawn in it. */
export function drawsItself(): boolean {
  return [...document.scripts].some((script) => isProgramType(script.type) && !script.matches(DRAWS_NOTHING));
}

/**
 * The program's own: this runtime, the one that sends a page's answers, what draws beside the text in elements of its own, and what
 * presents a deck or plays an explainer, which leave the page alone while it is edited.
 */
const DRAWS_NOTHING = [
  `[${PRELOAD_ATTR}]`,
  // The comments.
  `[${OVERLAY_ATTR}]`,
  `[${ENSURED_BOOT_ATTR}]`,
  '[src^="/static/presentation/presentation-widget"]',
  `[src="${MOTION_PLAYER_FILES.icons}"]`,
  `[src="${MOTION_PLAYER_FILES.script}"]`,
  '[src^="/static/lx-audio-runtime"]',
  ...Object.values(DRAWN_BLOCKS).map(({ script }) => `[src="${script}"]`),
  ...LX_RUNTIME_LIB_SRCS.map((src) => `[src="${src}"]`),
].join(',');
