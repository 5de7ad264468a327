// For tests: pages with scripts that draw in them, each in a way that web pages have. All that they draw reads "drawn1z".

export interface ScriptedPage {
  /** In the first person's part of the page. */
  inside?: string;
  /** Behind all parts. */
  behind?: string;
  /** The paragraph in which the first person begins. */
  first?: string;
  /** `every` calls again and again. */
  script: string;
  /** Of a script that only holds data. */
  type?: string;
  /** The script shows other words in place of some that are in the file. */
  replacesWords?: boolean;
}

/**
 * The elements that come with the file get their ids here, fixed and the same on all screens. What
 * a script creates has none at first; the test gives it one by chance after the script has run. So
 * an id written here can be relied on to find the element again, as `first` does with k1.
 */
const id = (name: string) => `data-lumivex-ele-id="${name}"`;

/**
 * The number goes down before it is shown, so the first tick, which runs at once, draws drawn499z,
 * and one second later comes drawn498z. Two pages share this script: in one the element is empty
 * in the file, in the other it already reads drawn500z. If somebody has deleted the paragraph,
 * getElementById gives null and the tick throws; the test swallows that and calls again a second
 * later.
 */
const COUNTDOWN = `let n = 500;
const tick = () => { document.getElementById('left').textContent = 'drawn' + --n + 'z'; };
tick();
every(1000, tick);`;

/**
 * The keys are the names that playScripted takes, and `satisfies` checks each page while keeping
 * them exact. Text that a script draws has to read like drawn1z, and a class that it gives has to
 * be in DRAWN_CLASS, or the test takes the text for torn words and overlooks the class. Words in
 * `inside` begin at base901q, far above the base14q that three people's parts reach, so none is
 * there twice. Selectors such as `h2 ~ p` count on lines that follow their heading as siblings. A
 * backslash is doubled, as these are template strings.
 */
export const SCRIPTED_PAGES = {
  'a clock': {
    behind: `<div id="clock" ${id('k1')}></div>`,
    script: `let n = 0;
const tick = () => { document.getElementById('clock').textContent = 'drawn' + ++n + 'z'; };
tick();
every(1000, tick);`,
  },
  'a chart of a table': {
    inside: `<table id="data" ${id('k1')}><tbody ${id('k2')}><tr ${id('k3')}><td ${id('k4')}>base901q</td><td ${id('k5')}>base902q</td></tr></tbody></table>
<div id="chart" ${id('k9')}></div>`,
    script: `const draw = () => {
  const bars = [...document.querySelectorAll('#data td')].map((td, i) => {
    const bar = document.createElement('div');
    bar.className = 'bar';
    bar.style.height = td.textContent.length + 'px';
    bar.innerHTML = '<span>drawn' + i + 'z</span>';
    return bar;
  });
  document.getElementById('chart').replaceChildren(...bars);
};
draw();
every(3000, draw);`,
  },
  'a list that it fills': {
    inside: `<ul id="news" ${id('k1')}></ul>`,
    script: `const news = document.getElementById('news');
news.innerHTML = '<li>drawn1z</li><li>drawn2z</li>';
const more = document.createElement('p');
more.className = 'more';
more.textContent = 'drawn0z';
news.parentElement.append(more);
let n = 2;
every(2000, () => {
  const li = document.createElement('li');
  li.textContent = 'drawn' + ++n + 'z';
  news.append(li);
  if (n > 6) news.firstElementChild.remove();
});`,
  },
  'an element around some words': {
    script: `for (const p of document.querySelectorAll('h2 ~ p'))
  p.innerHTML = p.innerHTML.replace(/base\\d+q$/, '<a class="more">$&</a>');`,
  },
  'an element around each word': {
    script: `for (const p of document.querySelectorAll('h2 ~ p'))
  p.innerHTML = p.innerHTML.replace(/base\\d+q/g, '<span class="more">$&</span>');`,
  },
  'a card around each paragraph': {
    script: `for (const p of document.querySelectorAll('h2 ~ p')) {
  const card = document.createElement('div');
  card.className = 'card';
  p.replaceWith(card);
  card.append(p);
}
for (const heading of document.querySelectorAll('h2')) {
  const link = document.createElement('a');
  link.href = '#x';
  link.textContent = 'drawn1z';
  heading.append(link);
}`,
  },
  'paragraphs that it moves': {
    behind: `<aside id="notes" ${id('k1')}></aside>`,
    script: `document.getElementById('notes').append(...document.querySelectorAll('h2 ~ p:last-child'));`,
  },
  'lines in another order': {
    script: `for (const heading of document.querySelectorAll('h2'))
  heading.after(...[...heading.parentElement.querySelectorAll(':scope > p')].reverse());`,
  },
  'words that it replaces': {
    inside: `<div id="live" ${id('k1')}><p ${id('k2')}>base905q</p></div>`,
    replacesWords: true,
    script: `let n = 0;
const draw = () => {
  n++;
  document.getElementById('live').innerHTML = '<ul><li>drawn' + n + 'z</li></ul>';
  for (const section of document.querySelectorAll('section')) {
    section.classList.toggle('seen', n % 2 === 0);
    section.dataset.round = 'drawn' + n + 'z';
  }
};
draw();
every(1000, draw);`,
  },
  'a countdown where somebody types': {
    inside: `<p ${id('k1')}>base906q <b id="left" ${id('k2')}></b> base907q</p>`,
    first: 'k1',
    script: COUNTDOWN,
  },
  'a countdown that the file has begun': {
    inside: `<p ${id('k1')}>base906q <b id="left" ${id('k2')}>drawn500z</b> base907q</p>`,
    first: 'k1',
    script: COUNTDOWN,
  },
  'paragraphs that come and go': {
    inside: `<p ${id('k1')}>base906q <i class="icon" ${id('k6')}></i> base907q</p>`,
    first: 'k1',
    script: `let n = 0;
every(1500, () => {
  const p = document.createElement('p');
  p.className = 'more';
  p.textContent = 'drawn' + ++n + 'z';
  document.querySelector('section').append(p);
  if (n > 3) document.querySelector('.more').remove();
});`,
  },
  'a quiz': {
    inside: `<div class="quiz" ${id('k1')}><p ${id('k2')}>base908q</p><button ${id('k3')}>base909q</button><button ${id('k4')}>base910q</button><p id="score" ${id('k5')}></p></div>`,
    script: `let n = 0;
every(2500, () => {
  const [a, b] = document.querySelectorAll('.quiz button');
  n++;
  a.className = n % 2 ? 'right' : '';
  b.className = n % 2 ? '' : 'wrong';
  a.disabled = n % 3 === 0;
  document.getElementById('score').innerHTML = '<b>drawn' + n + 'z</b>';
  if (n % 4 === 0) a.before(b);
});`,
  },
  'nothing, as it is only there for search engines': {
    type: 'application/ld+json',
    script: '{ "@context": "https://schema.org", "@type": "Event", "name": "Spring fair" }',
  },
  'numbers on slides and cards': {
    script: `let n = 0;
const draw = () => {
  n++;
  for (const [at, el] of document.querySelectorAll('[data-lumivex-slide], [data-lxm-scene]').entries()) {
    const number = el.querySelector(':scope > .more') ?? document.createElement('div');
    number.className = 'more';
    number.textContent = 'drawn' + (at + 1) + 'z';
    el.append(number);
    el.classList.toggle('seen', at === n % 2);
  }
};
draw();
every(1500, draw);`,
  },
} satisfies Record<string, ScriptedPage>;

/** Classes that only the scripts give. */
export const DRAWN_CLASS = /\sclass="(?:card|bar|more|seen|right|wrong)"/g;
