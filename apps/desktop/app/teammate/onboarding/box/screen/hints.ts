// How richly the first box may be drawn on this device, found out once for the screen.
import { prefersReducedMotion } from '../../../../core/kit/movement/reduced-motion.ts';
import type { BoxTier } from '../stage/stage-parts.ts';

export interface BoxHints {
  tier: BoxTier;
  reduced: boolean;
  /** For whoever works on the box: nothing bounces, nothing is clipped. */
  strict: boolean;
  noClip: boolean;
  /** A phone, or a window as narrow as one. */
  phone: boolean;
}

export interface GpuHints {
  webgl: boolean;
  /** Drawn by the processor. */
  software: boolean;
}

/**
 * All that tierOf decides by, gathered first so that the choice itself asks nothing of the
 * browser.
 */
export interface Device extends GpuHints {
  processors: number;
  memoryGb: number;
  has3d: boolean;
  forced: BoxTier | null;
}

/**
 * The limits for processors and memory count as little themselves: exactly 4 of either already
 * gives the low tier. A window of exactly 480 px is not narrow.
 */
const FEW_PROCESSORS = 4;
const LITTLE_MEMORY_GB = 4;
const NARROW_PX = 480;
const SOFTWARE = /swiftshader|llvmpipe|softpipe|software|basic render|mesa offscreen/i;

/**
 * Parameters in the address can force a tier, less movement, the strict way or no clipping. A tier
 * word other than the three is ignored. An unknown number of processors counts as 4 and so leads
 * to the low tier at best, while unknown memory counts as 8 GB and holds nothing back.
 */
export function hints(): BoxHints {
  const query = addressQuery();
  const forced = query.get('boxTier');
  return {
    tier: tierOf({
      processors: navigator.hardwareConcurrency || FEW_PROCESSORS,
      // Not every browser tells it.
      memoryGb: (navigator as { deviceMemory?: number }).deviceMemory ?? 8,
      ...gpuHints(),
      has3d: CSS.supports('transform-style', 'preserve-3d'),
      forced: forced === 'low' || forced === 'flat' || forced === 'full' ? forced : null,
    }),
    reduced: prefersReducedMotion() || query.get('rm') === '1',
    strict: query.get('boxStrict') === '1',
    noClip: query.get('boxClip') === '0',
    phone: /iPhone|iPod|Android/.test(navigator.userAgent) || innerWidth < NARROW_PX,
  };
}

/**
 * A forced tier beats everything, then comes what cannot be done at all, then what would be slow.
 * With WebGL and 3D on real graphics hardware, 8 processors and 8 GB give full; 4 processors give
 * low.
 */
export function tierOf({ processors, memoryGb, webgl, software, has3d, forced }: Device): BoxTier {
  if (forced) return forced;
  if (!has3d || !webgl) return 'flat';
  return software || processors <= FEW_PROCESSORS || memoryGb <= LITTLE_MEMORY_GB ? 'low' : 'full';
}

/**
 * Kept as long as the page lives, so contexts are made for one probe and not at each question.
 */
let known: GpuHints | null = null;

export function gpuHints(): GpuHints {
  known ??= probe();
  return known;
}

/** Lets the probe run before the box needs it. Gives the function that calls it off. */
export function warmGpuHints(view: Window = window): () => void {
  if (known) return () => {};
  if (typeof view.requestIdleCallback === 'function') {
    const handle = view.requestIdleCallback(() => gpuHints(), { timeout: 1500 });
    return () => view.cancelIdleCallback(handle);
  }
  // For browsers without idle callbacks.
  const timer = view.setTimeout(() => gpuHints(), 300);
  return () => view.clearTimeout(timer);
}

/**
 * The first try tells the browser to refuse if drawing would be slow. If it gives nothing but the
 * second, undemanding try does, WebGL is there but counts as software.
 */
function probe(): GpuHints {
  const fast = context({ failIfMajorPerformanceCaveat: true });
  if (fast) {
    // Has to come before the release: a lost context no longer tells its renderer.
    const software = isSoftware(fast);
    release(fast);
    return { webgl: true, software };
  }
  const any = context({});
  release(any);
  return { webgl: any !== null, software: any !== null };
}

function context(options: WebGLContextAttributes): WebGLRenderingContext | null {
  try {
    return document.createElement('canvas').getContext('webgl', options);
  } catch {
    return null;
  }
}

/**
 * A browser that hides the name of its renderer is taken to have real graphics hardware.
 */
function isSoftware(gl: WebGLRenderingContext): boolean {
  try {
    const info = gl.getExtension('WEBGL_debug_renderer_info');
    return info !== null && SOFTWARE.test(String(gl.getParameter(info.UNMASKED_RENDERER_WEBGL)));
  } catch {
    return false;
  }
}

/**
 * Browsers allow a limited number of live contexts, so this one is given up at once instead of
 * waiting for garbage collection.
 */
function release(gl: WebGLRenderingContext | null): void {
  gl?.getExtension('WEBGL_lose_context')?.loseContext();
}

function addressQuery(): URLSearchParams {
  try {
    return new URLSearchParams(location.search);
  } catch {
    return new URLSearchParams();
  }
}
