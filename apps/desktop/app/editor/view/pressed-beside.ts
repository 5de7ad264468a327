// Somebody opens a page, and presses its name at the top or words in a panel before it is there. What they type then isn't meant for
// its text: with Ctrl+A and a new name, they would replace all of it without having seen it.
//
//   hearPressesBeside()   as a page is asked for; what was pressed before led to it
//   isPressedBeside()     whether the last press was such a one, and the keyboard hasn't been in a page since
//   writeOnBeside()       for each letter that is written in the page all the same

let press: Event | null = null;
let letters = 0;
let isHearing = false;

export function hearPressesBeside(): void {
  press = null;
  if (isHearing) return;
  isHearing = true;
  const note = (event: MouseEvent) => {
    // A page opens at the first press of a double click.
    if (event.detail < 2) press = event;
    letters = 0;
  };
  addEventListener('mousedown', note, true);
  // Whoever looks at another window is still there afterwards.
  addEventListener('blur', ({ target }) => {
    if (target === window && document.activeElement instanceof HTMLIFrameElement) press = null;
  });
  // Whoever goes on by key, or in what has opened since, is there.
  addEventListener('focusin', ({ target }) => {
    // An empty part that is pressed can get the keyboard, and does nothing with it.
    if (target instanceof Element && !target.matches(BESIDE)) press = null;
  });
}

export function isPressedBeside(): boolean {
  return press !== null && isBeside(press);
}

/** After the first one, they can still mean to type a name. Then they haven't noticed that they have left the page. */
export function writeOnBeside(): void {
  letters++;
  if (letters > 1) press = null;
}

/** What keeps the keyboard where it is, as a tool bar does, says so only after it has heard of the press. */
function isBeside({ target, defaultPrevented }: Event): boolean {
  const isThere = target instanceof Element && target.closest(BESIDE) !== null;
  return isThere && !defaultPrevented && !target.closest(`${CONTROLS}, ${OVER_IT}`);
}

/** What does something when it is pressed. */
export function isControl(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest(CONTROLS) !== null;
}

const BESIDE = 'header, nav, aside';
/** Where a page lies or will lie, and what lies over everything. */
const OVER_IT = '.lx-main-sheet, [role="dialog"], [role="menu"]';

const CONTROLS =
  'a, button, input, label, select, summary, textarea, [contenteditable], [role="row"], [role="option"], [role="treeitem"]';
