// The touch lab: buttons in a miniature of the shell's frame, and a log that says which taps become clicks. Each line
// also goes to the service, where it can be read while someone else holds the phone.

const MOST_LINES = 24;
/** A click that is coming has come by then. */
const CLICK_WITHIN_MS = 350;

const log = document.getElementById('log')!;
let sequence = 0;

for (const button of document.querySelectorAll('button')) {
  button.addEventListener('click', ({ target }) => write(`✓ CLICK ${button.id} tgt=${nameOf(target)}`, 'ok'));
}
document.addEventListener('touchstart', startTouch, { capture: true, passive: true });
document.addEventListener('touchend', endTouch, { capture: true, passive: true });
write('tap each button — the log says which fired');

function startTouch({ target, cancelable }: TouchEvent): void {
  sequence++;
  const style = target instanceof Element ? getComputedStyle(target) : null;
  const selection = style?.getPropertyValue('-webkit-user-select') || style?.userSelect;
  write(
    `#${sequence} ▼ start ${nameOf(target)}  cancelable=${cancelable}  ta=${style?.touchAction}  us=${selection}`,
  );
}

function endTouch({ target, cancelable, defaultPrevented }: TouchEvent): void {
  const touch = sequence;
  write(`#${touch} ▲ end   ${nameOf(target)}  cancelable=${cancelable}  prevented=${defaultPrevented}`);
  setTimeout(() => {
    write(`#${touch}   …no click yet at +${CLICK_WITHIN_MS}ms (${nameOf(target)})`, 'bad');
  }, CLICK_WITHIN_MS);
}

function write(text: string, look = ''): void {
  const line = document.createElement('div');
  line.className = look;
  line.textContent = text;
  log.prepend(line);
  while (log.childElementCount > MOST_LINES) log.lastElementChild!.remove();
  fetch(`/api/v1/__touchdiag?e=${encodeURIComponent(`LAB ${text}`)}`, { cache: 'no-store' }).catch(() => {});
}

function nameOf(target: EventTarget | null): string {
  if (!(target instanceof Element)) return 'none';
  return target.tagName.toLowerCase() + (target.id && `#${target.id}`);
}
