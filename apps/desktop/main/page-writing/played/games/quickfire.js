// An answer is pressed, or its number typed. A quick one is worth more; a wrong one costs a life and shows the right
// one for a moment.

const TIME = 12000;
const rounds = all('.lxx-round');
const moon = one('.lxx-moon');
let now = 0;
/**
 * True while the question on show waits for its answer.
 */
let isOpen = false;

const orbs = () => all('.lxx-orb', rounds[now]);
const isRight = (orb) => orb.hasAttribute('data-right');
const wordsOf = (orb) => textOf(one('.lxx-txt', orb));

const show = (to) => {
  // Read before `now` moves on, while the old round can still be asked.
  const hadFocus = rounds[now].contains(document.activeElement);
  now = to;
  isOpen = true;
  for (const round of rounds) round.classList.toggle('is-on', round === rounds[now]);
  // From 0 at the first question to 1 at the last; a single question would otherwise divide by
  // zero.
  const way = now / (rounds.length - 1 || 1);
  moon.style.setProperty('--way', way);
  // 1 at both ends and 0 halfway: with five questions 1, 0.25, 0, 0.25, 1.
  moon.style.setProperty('--height', 4 * (way - 0.5) ** 2);
  const wane = ['0 0 2.4em 0.3em #fff3cf55, inset 0 0 var(--night)'];
  wane.push('0 0 1em 0 #fff3cf22, inset -2.4em -0.5em var(--night)');
  startClock(moon, { boxShadow: wane }, TIME);
  if (hadFocus) orbs()[0].focus({ preventScroll: true });
};

// Each order is as likely as any other, or the place of the right answer could be guessed.
const mixAnswers = (round) => {
  const answers = all('.lxx-orb', round).map((orb) => [Math.random(), orb]);
  answers.sort(([a], [b]) => a - b);
  answers.forEach(([, orb], i) => {
    orb.classList.remove('is-good', 'is-bad');
    orb.removeAttribute('aria-disabled');
    // Numbered after mixing, since a typed number picks by place.
    one('.lxx-key', orb).textContent = i + 1;
    one('.lxx-opts', round).append(orb);
  });
};

const answer = (orb) => {
  if (!isOpen || game.isOver) return;
  // Closed at once, so a second press during the pause doesn't count.
  isOpen = false;
  const right = orbs().find(isRight);
  const prompt = textOf(one('.lxx-prompt', rounds[now]));
  for (const each of orbs()) each.setAttribute('aria-disabled', 'true');
  right.classList.add('is-good');
  if (orb === right) {
    // The third right answer in a row, given at half time, earns 30 + 5 points.
    gain(orb, quickness());
    animate(orb, { scale: [1, 1.05, 1] }, { duration: 300 });
    say(`Right. ${textOf(part('prog'))}`);
  } else {
    orb.classList.add('is-bad');
    // A wrong answer also uses up its question. `lose` doesn't count that, and it redraws the
    // counter, so this comes first.
    game.done++;
    lose(orb, prompt, wordsOf(right));
    say(`Wrong. ${prompt} ${wordsOf(right)}`);
  }
  game.clock?.pause();
  const isEnd = now === rounds.length - 1 || isOut();
  // A wrong answer stays longer, to let the right one be read.
  later(orb === right ? 900 : 2300, () => {
    if (isEnd) {
      finish(game.lives);
      return;
    }
    show(now + 1);
    animate(rounds[now], [{ opacity: 0, translate: '2.5em 0' }, {}], {
      duration: 300,
    });
    say(textOf(one('.lxx-prompt', rounds[now])));
  });
};

onPress('.lxx-orb', answer);
onKey((key, target) => {
  const answers = orbs();
  // Other keys give NaN or a place that doesn't exist, and fall through to the arrows.
  const orb = answers[Number(key) - 1];
  if (orb) {
    answer(orb);
    return true;
  }
  const at = answers.indexOf(target);
  const way = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 }[key];
  if (!way || at < 0) return false;
  answers[at + way]?.focus();
  return true;
});

// `startGame` clears the counts before this runs, so the first question has no clock and earns the
// full extra for quickness.
startGame(rounds.length, () => {
  rounds.forEach(mixAnswers);
  show(0);
});
