// Which window's app a command of the program means: the one that the person is working in.
import type { Contents } from '../../platform/host.ts';

export interface BuildWindows {
  /** The contents that has the focus, whatever it shows. */
  focused(): Contents | null;
  local(): Contents | null;
  isLocalShown(): boolean;
  main(): Contents | null;
  /** Whether the main window shows the app that comes from the web origin. */
  isCloudBuildLive(): boolean;
}

/** Null when the person is somewhere else, or no app is there to ask. */
export function webBuildFocused({
  focused,
  local,
  isLocalShown,
  main,
  isCloudBuildLive,
}: BuildWindows): Contents | null {
  const at = focused();
  const localView = local();
  const mainView = isCloudBuildLive() ? main() : null;
  if (at?.isAlive()) return at === localView || at === mainView ? at : null;
  if (localView?.isAlive() && isLocalShown()) return localView;
  return mainView?.isAlive() ? mainView : null;
}
