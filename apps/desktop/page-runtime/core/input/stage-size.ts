/**
 * The size of the slide on stage, and of the runtime's tools. Slides measure their text in hundredths of their width,
 * so a slide of another width is the same slide, larger or smaller.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { chromeStyle } from '../frame/runtime-chrome.ts';

/** The slide that the person is looking at. */
export function stagedSlide(): Element | null {
  return document.querySelector(`${SLIDE}[data-lxp-on-stage]`) ?? document.querySelector(SLIDE);
}

/** Gives slides a width in pixels and puts them in the middle of the frame; null gives them back to the page. */
export function writeStageStyle(width: number | null, easeMs = 0): void {
  const id = 'lx-stage-size';
  if (width === null) {
    document.getElementById(id)?.remove();
    return;
  }
  chromeStyle(
    id,
    'stage-size',
    `body { margin: 0 !important; padding: 0 !important; }
    :has(> ${SLIDE}[data-lxp-on-stage]) {
      display: grid !important;
      place-content: safe center !important;
      box-sizing: border-box !important;
      width: max-content !important;
      min-width: 100% !important;
      min-height: 100vh !important;
      margin: 0 !important;
      padding: 16px 20px calc(16px + var(--lx-stage-reserve-b, 0px)) !important;
    }
    ${SLIDE} {
      width: ${Math.round(width * 100) / 100}px !important;
      max-width: none !important;
      margin: 0 auto !important;
      transition: ${easeMs ? `width ${easeMs}ms cubic-bezier(0.22, 1, 0.36, 1)` : 'none'} !important;
    }`,
  );
}

/**
 * Draws the tools that float over the page by this factor; 1 leaves them as they are. Tools of the kit and lines around
 * elements take it from the property.
 */
export function writeUiZoom(factor: number): void {
  const id = 'lx-ui-zoom';
  if (factor === 1) {
    document.getElementById(id)?.remove();
    return;
  }
  const tools = FLOATING_TOOLS.map((kind) => `[${OVERLAY_ATTR}="${kind}"]`).join();
  chromeStyle(id, 'ui-zoom', `:root { --lx-ui-zoom: ${factor} } :is(${tools}) { zoom: ${factor} !important }`);
}

const SLIDE = '[data-lumivex-slide]';

const FLOATING_TOOLS = ['table-grip', 'gen-lock-hint'];
