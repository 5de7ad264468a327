// What the stand-in for a language model says of each kind of element, in the form that its template asks for. Where a kind
// has several types, the words of the request choose.

import { AUDIENCES } from '../../desktop/main/page-writing/played/themes.ts';

/**
 * Pairs are tried from top to bottom, so their order is part of their meaning: a narrow pattern
 * has to stand above a wider one. The patterns carry no g flag, which matters because test() on a
 * global pattern remembers its last position and would give another result on the next call.
 */
type Answers = readonly (readonly [words: RegExp, answer: object])[];

/** By the name of the template, without its folder. The last answer is for all other requests. */
export function scriptedElement(template: string, wish: string): string | undefined {
  // A template without a scripted answer gives undefined here, and the optional calls on the next
  // line carry that through without throwing.
  const answers = ANSWERS[template];
  // The first pattern that matches wins, even when later ones would match too. A chart wish such
  // as "compare visitors over time" gets the line chart, since "over time" is tried before
  // "compare". An empty wish does not match even /./, as that needs one character, and at(-1) then
  // picks the same closing entry that any unmatched wish gets.
  const answer = answers?.find(([words]) => words.test(wish)) ?? answers?.at(-1);
  // The caller in scripted-model.ts turns this undefined into an empty reply, so an unknown
  // template does not throw there.
  if (!answer) return undefined;
  // The wish is put in lower case, but the names are not, so a name is found only if it is written
  // in lower case itself. A hyphen in the name is looked for as a space, and only the first hyphen
  // is changed. It is a plain substring search in the order of AUDIENCES: when a wish holds
  // several names, the one that stands first in that list is taken, not the one that stands first
  // in the wish.
  const audience = AUDIENCES.find((name) => wish.toLowerCase().includes(name.replace('-', ' '))) ?? 'adults';
  // The spread makes a new object, so the shared entries in ANSWERS stay as they are from one call
  // to the next. The audience comes last and would replace one in the answer. It is added to every
  // kind of answer, tables and figures included, not just to games and blocks.
  return JSON.stringify({ ...answer[1], audience });
}

/**
 * The first column names the rows and the others hold one series each, so a row needs as many
 * cells as there are columns: the line chart has Hour, Saturday and Last year, and each of its
 * rows has three cells. Numbers are written as strings, like '3400', because all cells share the
 * type string.
 */
const chart = (kind: string, title: string, columns: string[], rows: string[][]) => ({
  title,
  kind,
  columns,
  rows,
});

/**
 * Puts the fields that blocks and games share around the part that differs by type, such as cards,
 * pairs or rounds. The content is spread last, so a key named type, title or howTo in it would
 * replace the argument. Since content is typed as a bare object, the compiler does not check that
 * its fields suit the type; a misspelt field shows up only when the reply is read.
 */
const played = (type: string, title: string, howTo: string, content: object) => ({
  type,
  title,
  howTo,
  ...content,
});

/**
 * Turns short tuples into objects and fills in the role where a tuple has only two parts:
 * ['place', 'The place'] becomes { key: 'place', label: 'The place', role: 'step' }, while ['map',
 * 'Stall map', 'data'] keeps its own role. The key is what links refer to, so it should be unique
 * within a diagram.
 */
const boxes = (...all: [key: string, label: string, role?: string][]) =>
  all.map(([key, label, role = 'step']) => ({ key, label, role }));

/**
 * Each string is one arrow, written as the key it leaves and the key it reaches: 'fair place'
 * becomes { from: 'fair', to: 'place' }. Nothing here compares these keys with those given to
 * boxes, so when a box is renamed its links have to be changed by hand.
 */
const links = (...all: string[]) =>
  all.map((link) => {
    // The space is the separator, so a key must be a single word. A third word in the string would
    // be dropped in silence, and a string without a space would leave to undefined.
    const [from, to] = link.split(' ');
    return { from, to };
  });

/**
 * Both charts of stalls by trade are made from this list, with 9 - at as the number of stalls:
 * Bookbinder gets 9, Boat builder 8, and so on down to Printer with 4. The tenth name would get 0
 * and those after it negative counts. The horizontal chart adds "s and their friends" to each name
 * to get long labels, so a name must form its plural with a plain s.
 */
const STALLS = ['Bookbinder', 'Boat builder', 'Potter', 'Net maker', 'Baker', 'Printer'];

/**
 * Each list ends with /./ as its answer for everything else. The content has to agree with itself,
 * not just have the right form. In the graph, the point (3.14, 2.9) lies on the water curve, as
 * 1.2 sin(1.57) + 1.7 is about 2.9. In the triangle, sides of 8 and 6 at a right angle give the 10
 * on the third label, as 64 + 36 = 100. Each quiz answer repeats one of its choices letter for
 * letter. Change such values together.
 */
const ANSWERS: Readonly<Record<string, Answers>> = {
  table: [
    [
      /./,
      {
        caption: 'Who looks after what on the day',
        columns: ['Time', 'What happens', 'Who', 'Helpers'],
        rows: [
          ['7:00', 'The quay closes for cars', 'Ben', '2'],
          ['7:30', 'Stalls are put up', 'Ada', '12'],
          ['9:00', 'The fair opens', 'Chiara', '4'],
          ['14:00', 'The band plays in the loft', 'Ben', '3'],
          ['18:00', 'All is swept', 'Everybody', '20'],
        ],
      },
    ],
  ],

  chart: [
    [
      /\b(?:pie|share)/i,
      chart(
        'pie',
        'Where the money goes',
        ['What', 'Euros'],
        [
          ['Tents and tables', '3400'],
          ['Power and stage', '2900'],
          ['Posters and signs', '900'],
          ['Cleaning', '800'],
        ],
      ),
    ],
    [
      /\bline\b|over time/i,
      chart(
        'line',
        'Visitors through the day',
        ['Hour', 'Saturday', 'Last year'],
        [
          ['9', '120', '80'],
          ['11', '420', '310'],
          ['13', '560', '450'],
          ['15', '610', '380'],
          ['17', '240', '190'],
        ],
      ),
    ],
    [
      /\barea\b/i,
      chart(
        'area',
        'The tide at the quay',
        ['Hour', 'Metres'],
        [
          ['6', '0.4'],
          ['9', '1.6'],
          ['12', '2.9'],
          ['15', '1.8'],
          ['18', '0.5'],
        ],
      ),
    ],
    [
      /\b(?:compare|grouped)/i,
      chart(
        'bar-grouped',
        'Planned and spent',
        ['What', 'Planned (€)', 'Spent (€)'],
        [
          ['Tents', '1200', '1150'],
          ['Power', '640', '700'],
          ['Posters', '180', '165'],
        ],
      ),
    ],
    [
      /\b(?:long|horizontal)/i,
      chart(
        'bar-h',
        'Stalls by trade',
        ['Trade', 'Stalls'],
        STALLS.map((name, at) => [`${name}s and their friends`, String(9 - at)]),
      ),
    ],
    [
      /./,
      chart(
        'bar',
        'Stalls by trade',
        ['Trade', 'Stalls'],
        STALLS.map((name, at) => [name, String(9 - at)]),
      ),
    ],
  ],

  diagram: [
    [
      /\b(?:tree|belongs|team)/i,
      {
        layout: 'tree',
        boxes: boxes(
          ['fair', 'Spring fair', 'start'],
          ['place', 'The place'],
          ['people', 'The people'],
          ['money', 'The money'],
          ['map', 'Stall map', 'data'],
          ['power', 'Power'],
          ['makers', 'Makers'],
          ['band', 'The band'],
          ['budget', 'Budget', 'data'],
        ),
        links: links(
          ...['fair place', 'fair people', 'fair money', 'place map', 'place power'],
          ...['people makers', 'people band', 'money budget'],
        ),
        caption: 'What the fair is made of',
      },
    ],
    [
      /\b(?:cycle|year|again)/i,
      {
        layout: 'cycle',
        boxes: boxes(
          ['ask', 'Ask the makers'],
          ['plan', 'Plan the quay'],
          ['hold', 'Hold the fair'],
          ['look', 'Look back'],
        ),
        links: links('ask plan', 'plan hold', 'hold look', 'look ask'),
        caption: 'From fair to fair',
      },
    ],
    [
      /\b(?:hub|around)/i,
      {
        layout: 'hub',
        boxes: boxes(
          ['quay', 'The quay', 'start'],
          ['stalls', 'Stalls'],
          ['kitchen', 'Kitchen tent'],
          ['loft', 'Net loft'],
          ['boats', 'Boats'],
          ['stage', 'Stage'],
        ),
        links: links('quay stalls', 'quay kitchen', 'quay loft', 'quay boats', 'quay stage'),
        caption: 'All around the quay',
      },
    ],
    [
      /\b(?:column|down)/i,
      {
        layout: 'column',
        boxes: boxes(
          ['ask', 'Ask for the quay', 'start'],
          ['map', 'Draw the map'],
          ['print', 'Print posters'],
          ['open', 'Open at nine', 'end'],
        ),
        links: links('ask map', 'map print', 'print open'),
        caption: 'The steps to the fair',
      },
    ],
    [
      /./,
      {
        layout: 'row',
        boxes: boxes(
          ['apply', 'A maker applies', 'start'],
          ['room', 'Room left?', 'decision'],
          ['wait', 'Waiting list'],
          ['stall', 'On the quay', 'end'],
        ),
        links: links('apply room', 'room stall', 'room wait', 'wait stall'),
        caption: 'How a stall gets its place',
      },
    ],
  ],

  quiz: [
    [
      /./,
      {
        title: 'Do you know the harbour?',
        intro: 'Three questions about the fair.',
        questions: [
          {
            prompt: 'When does the fair open?',
            choices: ['At seven', 'At nine', 'At noon'],
            answer: 'At nine',
          },
          {
            prompt: 'Where does the band play when it rains?',
            choices: ['In the net loft', 'On the slipway', 'In the kitchen tent'],
            answer: 'In the net loft',
          },
          {
            prompt: 'How many stalls stand on the quay?',
            choices: ['Four', 'Fourteen', 'Forty'],
            answer: 'Forty',
          },
        ],
        submit: 'Send my answers',
      },
    ],
  ],

  form: [
    [
      /./,
      {
        title: 'Ask for a stall',
        intro: 'We answer by 2 April.',
        fields: [
          { label: 'Your name', type: 'text', required: true },
          { label: 'E-mail', type: 'email', required: true },
          { label: 'What do you make?', type: 'long', required: true },
          {
            label: 'Size of the stall',
            type: 'choice',
            options: ['2 metres', '3 metres', '4 metres'],
            required: true,
          },
          { label: 'You need', type: 'checkboxes', options: ['Power', 'Water', 'A roof'], required: false },
        ],
        submit: 'Ask for it',
      },
    ],
  ],

  block: [
    [
      /\bflash ?cards?|\blearn/i,
      played('flashcards', 'Words of the harbour', 'Turn each card, and say whether you knew it.', {
        cards: [
          { front: 'Quay', back: 'A wall of stone along which ships lie' },
          { front: 'Slipway', back: 'A slope on which boats come out of the water' },
          { front: 'Mooring', back: 'The place where a boat is tied up' },
          { front: 'Ebb', back: 'The water goes out to sea' },
        ],
      }),
    ],
    [
      /\btimeline|\bhistory/i,
      played('timeline', 'The quay through the years', 'Open a year to read more.', {
        events: [
          {
            date: '1684',
            title: 'The first stones',
            detail: 'Fishermen build a wall against the winter storms.',
          },
          { date: '1820', title: 'The net loft', detail: 'Forty people mend nets under its roof.' },
          {
            date: '1931',
            title: 'The last sailing ship',
            detail: 'The Ada leaves for the islands and stays there.',
          },
          { date: '2019', title: 'The first fair', detail: 'Eleven makers put up their tables in the rain.' },
        ],
      }),
    ],
    [
      /\bmatch|\bjoin/i,
      played('matching', 'Who makes what?', 'Join each maker with what they make.', {
        pairs: [
          { left: 'Bookbinder', right: 'A diary' },
          { left: 'Boat builder', right: 'A dinghy' },
          { left: 'Potter', right: 'A bowl' },
          { left: 'Baker', right: 'A rye loaf' },
        ],
      }),
    ],
    [
      /\border|\bsteps?\b/i,
      played('ordering', 'Put up a stall', 'Put the steps into their order.', {
        items: [
          'Find your place on the map',
          'Stand up the frame',
          'Pull the roof over it',
          'Lay out what you sell',
        ],
      }),
    ],
    [
      /\bsort|\bgroup/i,
      played('sorting', 'Sea or land?', 'Put each thing where it belongs.', {
        groups: [
          { name: 'Sea', items: ['Buoy', 'Rudder', 'Anchor'] },
          { name: 'Land', items: ['Lamp post', 'Market stall', 'Bicycle'] },
        ],
      }),
    ],
    [/./, { type: 'other', title: 'What a stall costs', howTo: '' }],
  ],

  game: [
    [
      /\bquick|\bquestions?/i,
      played('quickfire', 'Quick on the quay', 'Choose the right answer before the time is over.', {
        rounds: [
          { prompt: 'Which side of a ship is port?', answer: 'Left', wrong: ['Right', 'Front'] },
          { prompt: 'What holds a ship in its place?', answer: 'An anchor', wrong: ['A sail', 'A rudder'] },
          {
            prompt: 'How fast is one knot?',
            answer: 'One sea mile an hour',
            wrong: ['One metre a second', 'One mile a day'],
          },
          { prompt: 'What warns ships at night?', answer: 'A lighthouse', wrong: ['A market', 'A bell tower'] },
          { prompt: 'What does a sailor tie?', answer: 'A knot', wrong: ['A tide', 'A deck'] },
        ],
      }),
    ],
    [
      /\bbins?\b|\bsort/i,
      played('bins', 'Clean the quay', 'Throw each thing into the right bin.', {
        bins: [
          { name: 'Paper', items: ['Poster', 'Ticket', 'Newspaper'] },
          { name: 'Glass', items: ['Jam jar', 'Bottle', 'Old lamp'] },
          { name: 'Compost', items: ['Apple core', 'Coffee grounds', 'Leaves'] },
        ],
      }),
    ],
    [
      /\bpath|\border|\bsteps?\b/i,
      played('order', 'From net to plate', 'Walk the path in the right order.', {
        items: ['Cast the net', 'Haul it in', 'Sail home', 'Sell the catch', 'Cook the soup'],
      }),
    ],
    [
      /./,
      played('pairs', 'Harbour pairs', 'Find the cards that belong together.', {
        pairs: [
          { a: 'Anchor', b: 'Chain' },
          { a: 'Sail', b: 'Wind' },
          { a: 'Lighthouse', b: 'Beam' },
          { a: 'Net', b: 'Fish' },
          { a: 'Oar', b: 'Rowing boat' },
          { a: 'Tide', b: 'Moon' },
        ],
      }),
    ],
  ],

  'figure-graph': [
    [
      /./,
      {
        curves: [
          { expr: '1.2 sin(0.5x) + 1.7', label: 'Water' },
          { expr: '1', label: 'Slipway' },
        ],
        points: [{ x: 3.14, y: 2.9, label: 'High water' }],
        x: { min: 0, max: 13, label: 'Hours' },
        y: { min: 0, max: 4, label: 'Metres' },
        caption: 'When the slipway is under water',
      },
    ],
  ],

  'figure-venn': [
    [
      /./,
      {
        sets: ['Ada', 'Ben', 'Chiara'],
        items: [
          { text: 'Permits', in: ['Ada'] },
          { text: 'Stall map', in: ['Ben'] },
          { text: 'Posters', in: ['Chiara'] },
          { text: 'Budget', in: ['Ada', 'Ben'] },
          { text: 'Signs', in: ['Ben', 'Chiara'] },
          { text: 'Press', in: ['Ada', 'Chiara'] },
          { text: 'Sweeping', in: ['Ada', 'Ben', 'Chiara'] },
        ],
        caption: 'Who does what, and what they share',
      },
    ],
  ],

  'figure-floor-plan': [
    [
      /./,
      {
        rooms: [
          { name: 'Workshop', width: 6, depth: 5 },
          { name: 'Stage', width: 4, depth: 5 },
          { name: 'Kitchen', width: 3.5, depth: 3 },
          { name: 'Store', width: 2.5, depth: 3 },
          { name: 'Hall', width: 4, depth: 3 },
        ],
        unit: 'm',
        entrance: { room: 'Hall', label: 'From the quay' },
        caption: 'The old net loft',
      },
    ],
  ],

  'figure-geometry': [
    [
      /./,
      {
        points: [
          { name: 'A', x: 0, y: 0 },
          { name: 'B', x: 8, y: 0 },
          { name: 'C', x: 0, y: 6 },
        ],
        segments: [
          { from: 'A', to: 'B', label: '8 m' },
          { from: 'B', to: 'C', label: '10 m' },
          { from: 'C', to: 'A', label: '6 m' },
        ],
        angles: [{ at: 'A', from: 'B', to: 'C', label: '', right: true }],
        caption: 'A rope from the top of the mast',
      },
    ],
  ],
};

/** With a bracket too few in its script, as a model forgets one. */
export function writtenSimulation(id: string): string {
  // The same selector opens each style rule and finds the root in the script, so neither reaches
  // beyond this element when several stand on one page. The id goes unescaped into a class, a
  // stylesheet and a script string, so it must consist of characters that are valid in all three.
  const own = `.lx-el-${id}`;
  // The figures in the markup match what the script works out for its starting value: a rope of 2
  // m swings in 2π√(2 / 9.81), about 2.8 s. The longest rope, 4 m, ends at 12 + 4 × 46 = 196, and
  // the lamp with its centre at 206 and radius 16 reaches 222, still inside the height of 230. A
  // since of 0 means that no frame has been drawn yet, so each start begins at the full 22
  // degrees. The loop ends by itself once the element has left the page. mendedScripts searches
  // for the text "/ 9.81;", so keep that spelling.
  return `<section class="lx-el-${id}"><style>
${own} { border: 1px solid color-mix(in srgb, currentColor 18%, transparent); border-radius: 12px; padding: 20px }
${own} h3 { margin: 0 0 4px }
${own} svg { display: block; width: 100%; max-width: 420px; margin: 8px auto }
${own} .controls { display: flex; flex-wrap: wrap; align-items: center; gap: 12px 20px }
${own} label { flex: 1 1 200px }
${own} input { display: block; width: 100%; accent-color: #0f766e }
${own} button { font: inherit; padding: 6px 16px; border: 1px solid currentColor; border-radius: 8px; background: none; color: inherit; cursor: pointer }
</style>
<h3>A lamp on a rope</h3>
<p>The longer the rope, the slower the lamp swings. Its weight makes no difference.</p>
<svg viewBox="0 0 420 230" role="img" aria-label="A lamp that swings on a rope"><path d="M130 12h160" stroke="currentColor" stroke-width="4" stroke-linecap="round"/><g class="lamp"><line x1="210" y1="12" x2="210" y2="150" stroke="currentColor" stroke-width="2"/><circle cx="210" cy="160" r="16" fill="#f2b34c" stroke="currentColor" stroke-width="2"/></g></svg>
<div class="controls"><label>Rope: <output class="long">2.0 m</output><input type="range" min="0.5" max="4" step="0.1" value="2"></label><button type="button">Start</button><p aria-live="polite">One swing takes <output class="time">2.8 s</output>.</p></div>
<script>(() => {
  const root = document.querySelector('${own}');
  const [input, button, lamp] = ['input', 'button', '.lamp'].map((name) => root.querySelector(name));
  const line = root.querySelector('line');
  const ball = root.querySelector('circle');
  let runs = false;
  let since = 0;
  const period = () => 2 * Math.PI * Math.sqrt(Number(input.value) / 9.81;
  const show = () => {
    const end = 12 + Number(input.value) * 46;
    line.setAttribute('y2', end);
    ball.setAttribute('cy', end + 10);
    root.querySelector('.long').textContent = Number(input.value).toFixed(1) + ' m';
    root.querySelector('.time').textContent = period().toFixed(1) + ' s';
  };
  const swing = (now) => {
    if (!runs || !root.isConnected) return;
    since = since || now;
    const angle = 22 * Math.cos((2 * Math.PI * (now - since)) / 1000 / period());
    lamp.setAttribute('transform', 'rotate(' + angle.toFixed(2) + ' 210 12)');
    requestAnimationFrame(swing);
  };
  const run = (wanted) => {
    runs = wanted;
    since = 0;
    button.textContent = runs ? 'Stop' : 'Start';
    requestAnimationFrame(swing);
  };
  input.addEventListener('input', show);
  button.addEventListener('click', () => run(!runs));
  show();
  run(!matchMedia('(prefers-reduced-motion: reduce)').matches);
})();</script></section>`;
}

/** The scripts that are to be mended, with the bracket that the simulation lacks. */
export function mendedScripts(user: string): string {
  // The lazy middle ends each match at the nearest closing tag, so neighbouring scripts stay
  // apart. With the g flag match() returns whole elements, tags included, or null when there are
  // none, which becomes an empty list and in the end an empty reply.
  const scripts = user.match(/<script\b[\s\S]*?<\/script>/g) ?? [];
  // A string pattern replaces only the first place found in the joined text, which is enough as
  // the simulation divides by 9.81 once. Scripts without that text come back unchanged. The
  // scripts keep their order, with a line break between them.
  return scripts.join('\n').replace('/ 9.81;', '/ 9.81);');
}

/**
 * The answer for a markup request that is not for a simulation. Its script is complete, so it has
 * no need of mendedScripts.
 */
export function writtenBlock(id: string): string {
  // As in the simulation, one selector keeps both the styles and the script within this element.
  const own = `.lx-el-${id}`;
  // The price is 50 plus 25 for each metre, so the starting value 3 gives the 125 that the markup
  // already shows before the script runs. The script limits the number itself, because min and max
  // on an input do not stop a person from typing something else: 20 counts as 12 and gives 350,
  // while an empty field reads as 0, falls back to 1 and gives 75.
  return `<section class="lx-el-${id}"><style>
${own} { border: 1px solid color-mix(in srgb, currentColor 18%, transparent); border-radius: 12px; padding: 20px }
${own} h3 { margin: 0 0 12px }
${own} input { font: inherit; color: inherit; background: none; width: 6em; padding: 4px 8px; border: 1px solid currentColor; border-radius: 8px }
${own} output { font-size: 1.4em; font-weight: 600 }
</style>
<h3>What a stall costs</h3>
<label>Metres on the quay: <input type="number" min="1" max="12" value="3"></label>
<p>Your stall costs <output aria-live="polite">€ 125</output>.</p>
<script>(() => {
  const root = document.querySelector('${own}');
  const input = root.querySelector('input');
  const show = () => {
    const metres = Math.min(12, Math.max(1, Number(input.value) || 1));
    root.querySelector('output').textContent = '€ ' + (50 + metres * 25);
  };
  input.addEventListener('input', show);
  show();
})();</script></section>`;
}

/** For a figure that is none of the exact ones. */
export function drawnFigure(id: string): string {
  // Unlike the simulation and the block, this has no script or style, so the id appears only in
  // the class. Lines take currentColor and follow the text colour of the page, while the fills are
  // fixed. The drawing is centred in its width of 600: the hull runs from 180 to 420 and the mast
  // stands at 300. The label for screen readers and the caption say the same, so change both
  // together.
  return `<figure class="lx-el-${id}"><svg viewBox="0 0 600 260" role="img" aria-label="A boat on the sea" fill="none" stroke="currentColor" stroke-width="3" stroke-linejoin="round"><path d="M180 150h240l-50 50H230z" fill="#8fc7c0"/><path d="M300 150V50l80 80z" fill="#f6e7cf"/><path d="M60 220q30-20 60 0t60 0 60 0 60 0 60 0 60 0 60 0 60 0"/></svg><figcaption data-lx-caption="figure">A boat on the sea</figcaption></figure>`;
}
