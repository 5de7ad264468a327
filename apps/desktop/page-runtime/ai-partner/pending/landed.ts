/** Brings an element to life that has just taken the place of its placeholder. */
import { PENDING_ATTR } from '#shared/page/making/pending-block.ts';
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';

const LOOKS_EVERY_MS = 100;
/**
 * 100 looks at 100 ms apart make about 10 seconds. If the runtime has not come by then, the
 * waiting scripts are not run.
 */
const MOST_LOOKS = 100;
const PLAYED = 'button, input, select, textarea, details, summary, canvas, audio, video, iframe, script';

export function settleLanded(
  el: HTMLElement,
  { usesRuntime = false, ensureRuntime }: { usesRuntime?: boolean; ensureRuntime(): void },
): void {
  // What still carries the mark is a placeholder and no finished element.
  if (el.hasAttribute(PENDING_ATTR)) return;
  // In a document the text around is edited; an object with controls is taken out of that, so that
  // a press or a key works the control instead of placing a caret.
  if (el.matches('[data-lx-object]') && el.closest('[data-lx-doc-tab]') && el.querySelector(PLAYED))
    el.setAttribute('contenteditable', 'false');
  if (usesRuntime) {
    ensureRuntime();
    // The scripts may use the runtime as soon as they run, so they wait until it is there. The
    // arrival below does not wait for them.
    onceThere(() => reviveScripts(el));
  } else reviveScripts(el);
  if (!prefersReducedMotion()) arrive(el);
}

/** A script that came as markup never ran. */
function reviveScripts(el: HTMLElement): void {
  const scripts = el.matches('script') ? [el as HTMLScriptElement] : [...el.querySelectorAll('script')];
  for (const dead of scripts) {
    const script = document.createElement('script');
    for (const { name, value } of dead.attributes) script.setAttribute(name, value);
    // Scripts put in by code load in no fixed order unless async is off; this keeps those with a
    // source in the order of the markup.
    if (dead.src) script.async = false;
    else script.textContent = dead.textContent;
    dead.replaceWith(script);
  }
}

function onceThere(run: () => void, looks = 0): void {
  if ('LXReactiveRuntime' in window) run();
  else if (looks < MOST_LOOKS) setTimeout(() => onceThere(run, looks + 1), LOOKS_EVERY_MS);
}

function arrive(el: HTMLElement): void {
  try {
    el.animate([{ opacity: 0, transform: 'translateY(10px) scale(0.985)' }, {}], {
      duration: 520,
      easing: 'cubic-bezier(.22,1,.36,1)',
    });
    el.animate(
      [{ boxShadow: '0 0 0 0 rgb(15 118 110 / 0.35)' }, { boxShadow: '0 0 0 10px rgb(15 118 110 / 0)' }],
      { duration: 900, delay: 200, easing: 'ease-out' },
    );
  } catch {
    // It is there all the same.
  }
}
