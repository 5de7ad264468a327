// A developer's switch for seeing why taps do or don't become clicks. `?lxtouch=1` turns it on for the rest of the tab's
// life, `?lxtouch=0` off again.

export const TOUCH_DIAGNOSTICS_KEY = 'lx_touch_diagnostics';

export function touchDiagnosticsEnabled(): boolean {
  try {
    const asked = new URLSearchParams(location.search).get('lxtouch');
    if (asked === '1' || asked === '0') {
      keep(asked === '1');
      return asked === '1';
    }
    return sessionStorage.getItem(TOUCH_DIAGNOSTICS_KEY) === '1';
  } catch {
    return false;
  }
}

/** An element as a diagnostic line names it: `button[save]`, `div.row.chosen`, `span`. */
export function describe(element: Element | null | undefined): string {
  if (!element) return 'none';
  const tag = element.tagName.toLowerCase();
  const testId = element.getAttribute('data-testid');
  if (testId) return `${tag}[${testId}]`;
  return [tag, ...[...element.classList].slice(0, 2)].join('.');
}

/** While the switch is on, each touch and click of this page is told to the service. */
export function installTouchProbe(): void {
  if (!touchDiagnosticsEnabled()) return;
  for (const name of ['touchstart', 'touchend', 'touchcancel', 'click']) {
    document.addEventListener(name, tell, { capture: true, passive: true });
  }
}

function tell({ type, target, cancelable, defaultPrevented }: Event): void {
  const element = target instanceof Element ? target : null;
  const line = `APP ${type} ${describe(element)} cancelable=${cancelable} prevented=${defaultPrevented}`;
  fetch(`/api/v1/__touchdiag?e=${encodeURIComponent(line)}`, { cache: 'no-store' }).catch(() => {});
}

function keep(isOn: boolean): void {
  try {
    if (isOn) sessionStorage.setItem(TOUCH_DIAGNOSTICS_KEY, '1');
    else sessionStorage.removeItem(TOUCH_DIAGNOSTICS_KEY);
  } catch {
    // Then it holds for this page only.
  }
}
