// A thing is dragged into its group; or pressed, and then the group is pressed or its number typed. What a check finds
// right stays; the rest can be moved on.

const field = one('.lxx-st');
const tray = one('.lxx-tray');
const bins = all('.lxx-bin', field);
const things = all('.lxx-pc', field);
let picked = null;

const isFast = (thing) => thing.classList.contains('is-good');
const binOf = (thing) => thing.closest('.lxx-bin');

/**
 * Appending takes the things out of their groups and back into the tray. The marks go first, so
 * that `count` finds nothing placed and nothing fast.
 */
const begin = () => {
  pick(null);
  for (const thing of things) thing.classList.remove('is-good', 'is-bad', 'is-drag');
  const right = [...things].sort((a, b) => a.dataset.g - b.dataset.g);
  tray.append(...mixed(right));
  hideResult();
  count();
};

const count = () => {
  for (const bin of bins) one('.lxx-bincount', bin).textContent = all('.lxx-pc', bin).length;
  const placed = things.filter(binOf).length;
  part('prog').textContent = `${placed} / ${things.length}`;
  // Check opens when the tray is empty, and closes when everything is right. It reads 'is-good',
  // so `check` must set the marks before it calls this.
  part('check').disabled = placed < things.length || things.every(isFast);
};

const pick = (thing) => {
  picked = thing;
  field.classList.toggle('is-choosing', thing !== null);
  for (const each of things) {
    each.classList.toggle('is-on', each === thing);
    each.setAttribute('aria-pressed', String(each === thing));
  }
};

/**
 * Callers keep out things that are already right. An old 'is-bad' mark is dropped here, since it
 * was about the group that the thing is leaving.
 */
const put = (thing, bin) => {
  const hadFocus = field.contains(document.activeElement);
  thing.classList.remove('is-bad');
  glide(things, () => {
    thing.style.translate = '';
    one('.lxx-binzone', bin).append(thing);
  });
  pick(null);
  // Counts from the page, so it must come after the thing has been moved. It also opens Check,
  // which couldn't take the focus below while disabled.
  count();
  buddy('nod');
  say(`${textOf(thing)} – ${textOf(one('[data-group]', bin))}. ${textOf(part('prog'))}`);
  // The focus goes on to the next thing in the tray, so that the keyboard can carry on from there,
  // or to Check when none is left.
  if (hadFocus) (one('.lxx-pc', tray) ?? part('check')).focus({ preventScroll: true });
};

const check = () => {
  pick(null);
  const wrong = things.filter((thing) => {
    const isGood = thing.dataset.g === binOf(thing)?.dataset.bin;
    thing.classList.toggle('is-good', isGood);
    thing.classList.toggle('is-bad', !isGood);
    return !isGood;
  });
  count();
  showResult(things.length - wrong.length, things.length, wrong);
};

// A press made with the keyboard has an `event.detail` of 0, and only then is the focus moved to
// the groups.
onPress('.lxx-st .lxx-pc, .lxx-bin', (el, event) => {
  if (el.matches('.lxx-bin')) {
    if (picked) put(picked, el);
  } else if (!isFast(el)) {
    pick(picked === el ? null : el);
    // With the keyboard the way goes on at the groups.
    if (picked && !event.detail) one('.lxx-binhead', bins[0]).focus({ preventScroll: true });
  }
});
onPress('[id$="-reset"]', () => glide(things, begin));
onPress('[id$="-check"]', check);

onKey((key, target) => {
  // The picked thing goes first; without one, the thing with the focus is taken, so a number alone
  // can put it away.
  const thing = picked ?? (things.includes(target) && !isFast(target) ? target : null);
  // '2' gives the second group. A letter gives NaN and a space gives -1, neither of which finds
  // one.
  const bin = bins[Number(key) - 1];
  if (thing && bin) {
    put(thing, bin);
    return true;
  }
  if (key === 'Escape' && picked) {
    // Kept because `pick(null)` clears `picked`, and the focus, which may be at the groups by now,
    // should return to the thing.
    const back = picked;
    pick(null);
    back.focus({ preventScroll: true });
    return true;
  }
  const way = { [BACK]: -1, ArrowUp: -1, [AHEAD]: 1, ArrowDown: 1 }[key];
  // The arrow keys move among the heads of the groups, or among the things in the same tray or
  // group. They stop at the ends.
  const row = target.matches('.lxx-binhead')
    ? bins.map((each) => one('.lxx-binhead', each))
    : all('.lxx-pc', target.parentElement);
  if (!way || !row.includes(target)) return false;
  row[row.indexOf(target) + way]?.focus();
  return true;
});

/**
 * Looks through everything under the pointer, because the dragged thing itself lies on top of the
 * group.
 */
const binAt = (event) => {
  const bin = document
    .elementsFromPoint(event.clientX, event.clientY)
    .find((el) => el.matches('.lxx-bin') && field.contains(el));
  return bin ?? null;
};

drags('.lxx-st .lxx-pc', {
  grab(thing) {
    if (isFast(thing)) return false;
    pick(null);
    thing.classList.add('is-drag');
    return true;
  },
  move(thing, x, y, event) {
    thing.style.translate = `${x}px ${y}px`;
    const over = binAt(event);
    for (const bin of bins) bin.classList.toggle('is-over', bin === over);
  },
  drop(thing, event) {
    const bin = event && binAt(event);
    thing.classList.remove('is-drag');
    for (const each of bins) each.classList.remove('is-over');
    // Dropped outside a group, in its own one, or without an event, the thing glides back to where
    // it was.
    if (bin && bin !== binOf(thing)) put(thing, bin);
    else {
      glide([thing], () => {
        thing.style.translate = '';
      });
    }
  },
});

begin();
