// biome-ignore-all lint/correctness/noUnusedVariables: the games' own scripts follow this one.
// What the four games share: points and streaks, lives, sounds, and the card at the end.

const field = one('.lxx-field');
// Everything that is played with; the end card lies over it.
const board = field.firstElementChild;
const hasLives = part('lives') !== null;
const game = { number: 0, isOver: false };

// `layOut` puts the pieces out for a new game, whatever state they were left or saved in.
const startGame = (total, layOut) => {
  const begin = () => {
    game.clock?.cancel();
    Object.assign(game, {
      number: game.number + 1,
      isOver: false,
      clock: null,
      total,
    });
    Object.assign(game, {
      done: 0,
      points: 0,
      streak: 0,
      lives: 3,
      misses: [],
    });
    for (const el of all('.lxx-fly')) el.remove();
    part('end').hidden = true;
    board.inert = false;
    layOut();
    showCounts();
  };
  onPress('[id$="-again"]', () => {
    begin();
    fillBox();
    one('[tabindex="0"], button:not([tabindex="-1"])', board)?.focus({
      preventScroll: true,
    });
  });
  begin();
};

// Runs later, unless another game has begun by then.
const later = (ms, run) => {
  const { number } = game;
  return after(ms, () => number === game.number && run());
};

const isOut = () => hasLives && game.lives <= 0;

const showCounts = () => {
  const [streak, score, lives] = ['streak', 'score', 'lives'].map(part);
  part('prog').textContent = `${game.done} / ${game.total}`;
  if (streak) {
    streak.textContent = `×${game.streak}`;
    streak.classList.toggle('is-hot', game.streak > 1);
    one('b', score).textContent = game.points;
  }
  if (!lives) return;
  for (const [i, heart] of all('.lxx-heart', lives).entries()) {
    heart.classList.toggle('is-lost', i >= game.lives);
  }
  lives.setAttribute('aria-label', `Lives: ${game.lives}`);
};

// Something was right. A streak multiplies the points, and `quick`, from 0 to 1, adds to them.
const gain = (el, quick = 0) => {
  game.done++;
  game.streak++;
  const points = 10 * Math.min(game.streak, 5) + Math.round(10 * quick);
  game.points += points;
  showCounts();
  sound('right');
  buddy('hop');
  if (young) return;
  rise(el, `+${points}`);
  animate(part('score'), [{ scale: 1.18 }, { scale: 1 }], { duration: 300 });
};

// Something was wrong. `miss` is what the end card shows of it: the thing, and what would have been right.
const lose = (el, ...miss) => {
  game.streak = 0;
  if (hasLives) game.lives--;
  if (!game.misses.some((other) => other.join() === miss.join())) game.misses.push(miss);
  showCounts();
  sound('wrong');
  buddy('shake');
  shake(el);
};

const shake = (el) =>
  animate(el, { translate: ['0', '-0.4em', '0.35em', '-0.25em', '0.15em', '0'] }, { duration: 380 });

// Time only adds points, and doesn't run before the first answer: nobody is hurried by a page that was just opened.
const startClock = (el, frames, ms) => {
  game.clock?.cancel();
  const hasBegun = game.done > 0 || game.misses.length > 0;
  game.clock = hasBegun ? animate(el, frames, { duration: ms, easing: 'linear', fill: 'forwards' }) : null;
};
const quickness = () => (game.clock ? 1 - game.clock.effect.getComputedTiming().progress : 1);
atEnd(() => game.clock?.cancel());

const placeOver = (flying, el) => {
  const [at, from, scale] = [el.getBoundingClientRect(), field.getBoundingClientRect(), zoom()];
  flying.setAttribute('aria-hidden', 'true');
  flying.style.left = `${(at.left + at.width / 2 - from.left) / scale}px`;
  flying.style.top = `${(at.top + at.height / 2 - from.top) / scale}px`;
  field.append(flying);
};

const fly = (flying, frames, options) => {
  const flight = animate(flying, frames, options);
  if (flight) flight.onfinish = () => flying.remove();
  else flying.remove();
};

const rise = (el, text) => {
  const label = document.createElement('span');
  label.className = 'lxx-fly';
  label.textContent = text;
  placeOver(label, el);
  const up = [
    { opacity: 0, translate: '-50% -50%', scale: 0.6 },
    { opacity: 1, translate: '-50% -140%', scale: 1.1, offset: 0.25 },
    { opacity: 1, translate: '-50% -170%', scale: 1, offset: 0.7 },
    { opacity: 0, translate: '-50% -230%' },
  ];
  fly(label, up, { duration: 950 });
};

const throwPaper = (el) => {
  if (calm()) return;
  const cloud = document.createElement('span');
  cloud.className = 'lxx-fly';
  placeOver(cloud, el);
  for (let i = 0; i < 42; i++) {
    const paper = document.createElement('span');
    paper.className = 'lxx-paper';
    paper.style.background = `var(--lxx-toy-${(i % 6) + 1})`;
    cloud.append(paper);
    const angle = Math.random() * 2 * Math.PI;
    const [x, y] = [Math.cos(angle) * (4 + 10 * Math.random()), Math.sin(angle) * 5 - 4 * Math.random()];
    const turned = (share) => `${Math.round(share * 900 * (Math.random() - 0.5))}deg`;
    const out = [
      { translate: '0 0', scale: 0.4 },
      { translate: `${x}em ${y}em`, rotate: turned(0.6), scale: 1, offset: 0.35 },
      { translate: `${x * 1.15}em ${y + 8}em`, rotate: turned(1), opacity: 0 },
    ];
    animate(paper, out, { duration: 1300 + 900 * Math.random(), fill: 'forwards' });
  }
  later(2300, () => cloud.remove());
};

// The end card. `stars` are up to three;
const finish = (stars) => {
  const [box, hadFocus] = [part('end'), root.contains(document.activeElement)];
  const lit = young ? 3 : Math.max(0, stars);
  game.isOver = true;
  game.clock?.cancel();
  box.hidden = false;
  board.inert = true;
  one('.lxx-endlost', box).hidden = !hasLives || game.lives === 3;
  one('.lxx-endlost span', box).textContent = 3 - game.lives;
  listMisses(one('.lxx-misses', box));
  all('.lxx-star', one('.lxx-stars', box)).forEach((star, i) => {
    star.classList.remove('is-lit');
    later(180 * (i + 1), () => star.classList.toggle('is-lit', i < lit));
  });
  countUp(one('.lxx-endscore b', box), game.points);
  fillBox();
  animate(one('.lxx-endcard', box), [{ opacity: 0, translate: '0 1em', scale: 0.92 }, {}], {
    duration: 420,
    pop: true,
  });
  if (lit === 3) throwPaper(one('.lxx-stars', box));
  if (hadFocus) {
    part('again').focus({ preventScroll: true });
    // On a phone the card can lie beyond the edge of the screen.
    const behavior = calm() ? 'auto' : 'smooth';
    if (root.dataset.surface !== 'deck')
      one('.lxx-endcard', box).scrollIntoView({ block: 'nearest', behavior });
  }
  buddy('party');
  sound(lit ? 'end' : 'lost');
  say(`The end. ${textOf(part('prog'))}${young ? '' : `. Points: ${game.points}`}`);
};

const listMisses = (list) => {
  list.hidden = !game.misses.length || young;
  const lines = game.misses.map(([thing, answer]) => {
    const line = document.createElement('li');
    const right = document.createElement('b');
    right.textContent = answer;
    line.append(thing, ' ', right);
    return line;
  });
  list.replaceChildren(...lines);
};

const countUp = (el, to) => {
  el.textContent = to;
  if (calm()) return;
  const from = performance.now();
  const { number } = game;
  const step = (time) => {
    if (number !== game.number || life.signal.aborted) return;
    const p = Math.min(1, Math.max(0, time - from) / 800);
    el.textContent = Math.round(to * (1 - (1 - p) ** 3));
    if (p < 1) requestAnimationFrame(step);
  };
  requestAnimationFrame(step);
};

// ---- Sounds: only after the button for them was pressed. Each note is its pitch and when it begins. ----

const TUNES = {
  turn: [[392, 0]],
  right: [
    [523, 0],
    [784, 0.08],
  ],
  wrong: [
    [233, 0],
    [185, 0.12],
  ],
  end: [
    [523, 0],
    [659, 0.11],
    [784, 0.22],
    [1047, 0.34],
  ],
  lost: [
    [392, 0],
    [330, 0.16],
    [262, 0.32],
  ],
};
let speaker = null;
part('mute').setAttribute('aria-pressed', 'false');

const sound = (name) => {
  if (part('mute').getAttribute('aria-pressed') !== 'true' || !speaker) return;
  // A streak climbs.
  const lift = name === 'right' ? 2 ** (Math.min(game.streak, 8) / 12) : 1;
  for (const [pitch, at] of TUNES[name]) {
    const [tone, volume, start] = [speaker.createOscillator(), speaker.createGain(), speaker.currentTime + at];
    tone.type = 'triangle';
    tone.frequency.value = pitch * lift;
    volume.gain.setValueAtTime(0, start);
    volume.gain.linearRampToValueAtTime(0.14, start + 0.015);
    volume.gain.exponentialRampToValueAtTime(0.001, start + 0.32);
    tone.connect(volume).connect(speaker.destination);
    tone.start(start);
    tone.stop(start + 0.34);
  }
};
onPress('.lxx-mute', (button) => {
  const isOn = button.getAttribute('aria-pressed') !== 'true';
  button.setAttribute('aria-pressed', String(isOn));
  if (isOn && window.AudioContext) speaker ??= new AudioContext();
  sound('right');
});
atEnd(() => speaker?.close());
