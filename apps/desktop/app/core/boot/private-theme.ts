// Private Mode has a light of its own: when the view of the workspace on this computer comes up, the window dims into
// it. Its colours stand in `private-theme.css`.
import { inLocalWorkspaceView, shellShown } from '../host/host.ts';
import './private-theme.css';

/** On the root element while Private Mode shows, and while the light changes. */
export const PRIVATE_ATTR = 'data-private';
export const DIMMING_ATTR = 'data-dimming';

/** How long the light takes to change. The style sheet takes the same time. */
export const DIM_MS = 600;

/** Does nothing outside the view of the local workspace. */
export function armPrivateTheme(
  page: Document = document,
  view: Window = window,
  isPrivate: () => boolean = inLocalWorkspaceView,
  onShown: (run: () => void) => unknown = shellShown,
): void {
  if (!isPrivate()) return;
  const root = page.documentElement;
  let ending: number | undefined;

  const dim = (): void => {
    if (wantsLessMotion(view)) {
      root.setAttribute(PRIVATE_ATTR, '');
      return;
    }
    view.clearTimeout(ending);
    root.removeAttribute(DIMMING_ATTR);
    root.removeAttribute(PRIVATE_ATTR);
    // The change starts anew only once the page has been laid out without it.
    void root.offsetWidth;
    root.setAttribute(DIMMING_ATTR, '');
    view.requestAnimationFrame(() => {
      root.setAttribute(PRIVATE_ATTR, '');
      ending = view.setTimeout(() => root.removeAttribute(DIMMING_ATTR), DIM_MS + 120);
    });
  };
  const show = (): void => {
    if (!page.hidden) dim();
  };

  if (wantsLessMotion(view)) root.setAttribute(PRIVATE_ATTR, '');
  if (page.readyState === 'complete') view.requestAnimationFrame(show);
  else view.addEventListener('load', () => view.requestAnimationFrame(show), { once: true });
  onShown(dim);
  page.addEventListener('visibilitychange', show);
}

/** Where it can't be asked, motion counts as unwanted. */
function wantsLessMotion(view: Window): boolean {
  try {
    return view.matchMedia('(prefers-reduced-motion: reduce)').matches;
  } catch {
    return true;
  }
}
