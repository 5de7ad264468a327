/** For tests: what holds for as long as a frame lives, as its address and the device would have it. */
import { readFrameMode } from './frame-state.ts';

export function beginFrame({ editing = true, live = true, touch = false } = {}): void {
  const search = `?mode=${editing ? 'edit' : 'preview'}&lx_live_canvas=${Number(live)}`;
  readFrameMode({ location: { search }, matchMedia: () => ({ matches: touch }) } as unknown as Window);
}
