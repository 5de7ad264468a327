// What a box of a deck can do, each as the nearest effect that presentation programs have and show by its name.

export interface EffectSpec {
  /**
   * An id has a meaning only within its class: 10 stands for fade-in under entr and for fade-out
   * under exit.
   */
  presetClass: 'entr' | 'emph' | 'exit';
  /**
   * Several effects may share one: fade-in, blur-in and count-up are all entrance 10 and play the
   * same behaviours.
   */
  presetId: number;
  /** Mostly the side that it comes from. */
  subtype: number;
  /** A text comes letter by letter. */
  byLetter?: true;
  /** What happens to the target in that many milliseconds. */
  behaviours(target: string, ms: number): string;
}

type Behaviours = EffectSpec['behaviours'];

// What the effects are made of.

const fadeIn: Behaviours = (target, ms) => filter(target, ms, 'in', 'fade');
const fadeOut: Behaviours = (target, ms) => filter(target, ms, 'out', 'fade');
/**
 * Width and height start from what they are at that moment, as ppt_w without the # says, so a box
 * that an earlier effect has resized doesn't jump before it shrinks.
 */
const shrunk: Behaviours = (target, ms) =>
  change(target, ms, 'ppt_w', 'ppt_w', '0') + change(target, ms, 'ppt_h', 'ppt_h', '0');
const uncovered =
  (from: string): Behaviours =>
  (target, ms) =>
    filter(target, ms, 'in', `wipe(${from})`);
/**
 * The callback gets the written size and answers the one to start from: for pop-in, #ppt_w becomes
 * 2/3*#ppt_w, and the box then grows to #ppt_w.
 */
const grown =
  (from: (size: string) => string): Behaviours =>
  (target, ms) =>
    ['ppt_w', 'ppt_h'].map((name) => change(target, ms, name, from(`#${name}`), `#${name}`)).join('');
/**
 * Ends at the written place. An axis without movement starts there too: fly-in-left changes x from
 * 0-#ppt_w/2 to #ppt_x, and y from #ppt_y to #ppt_y.
 */
const moved =
  (x: string, y: string): Behaviours =>
  (target, ms) =>
    change(target, ms, 'ppt_x', x, '#ppt_x') + change(target, ms, 'ppt_y', y, '#ppt_y');
/** What leaves starts from where it is, and not from where it was written. */
const movedAway =
  (x: string, y: string): Behaviours =>
  (target, ms) =>
    change(target, ms, 'ppt_x', 'ppt_x', x.replace('#', '')) +
    change(target, ms, 'ppt_y', 'ppt_y', y.replace('#', ''));
/** Half seen for a moment. */
const dimmed: Behaviours = (target, ms) =>
  filter(target, ms, 'out', 'fade', ' tmFilter="0, 0; .2, .5; .8, .5; 1, 0"');

/** `x` and `y` are where a box is just out of sight. */
const SIDES = {
  left: { subtype: 8, wipe: 'left', x: '0-#ppt_w/2', y: '#ppt_y' },
  right: { subtype: 2, wipe: 'right', x: '1+#ppt_w/2', y: '#ppt_y' },
  top: { subtype: 1, wipe: 'up', x: '#ppt_x', y: '0-#ppt_h/2' },
  bottom: { subtype: 4, wipe: 'down', x: '#ppt_x', y: '1+#ppt_h/2' },
} as const;

type Side = (typeof SIDES)[keyof typeof SIDES];

/** By the ids of the motion effects. */
export const EFFECTS: Readonly<Record<string, EffectSpec>> = {
  appear: entrance(1, 0),
  'fade-in': entrance(10, 0, fadeIn),
  'rise-in': entrance(42, 0, fadeIn, moved('#ppt_x', '#ppt_y+.1')),
  'zoom-in': entrance(
    53,
    16,
    grown(() => '0'),
    fadeIn,
  ),
  'pop-in': entrance(
    23,
    272,
    grown((size) => `2/3*${size}`),
  ),
  'blur-in': entrance(10, 0, fadeIn),
  typewriter: { ...entrance(1, 0), byLetter: true },
  'count-up': entrance(10, 0, fadeIn),
  'draw-in': entrance(22, 8, uncovered('left')),
  ...forSides('fly-in', ({ subtype, x, y }) => entrance(2, subtype, moved(x, y))),
  ...forSides('wipe-in', ({ subtype, wipe }) => entrance(22, subtype, uncovered(wipe))),

  pulse: emphasis(26, 0, dimmed, (target, ms) => scaled(target, ms / 2, 105, true)),
  spin: emphasis(8, 0, (target, ms) => turned(target, 360, ms)),
  shake: emphasis(32, 0, (target, ms) =>
    [2, -4, 4, -4, 2].map((degrees, at) => turned(target, degrees, ms / 5, (at * ms) / 5)).join(''),
  ),
  grow: emphasis(6, 0, (target, ms) => scaled(target, ms, 115)),
  highlight: emphasis(27, 0, dimmed, coloured),

  disappear: exit(1, 0),
  'fade-out': exit(10, 0, fadeOut),
  'zoom-out': exit(53, 32, shrunk, fadeOut),
  ...forSides('fly-out', ({ subtype, x, y }) => exit(2, subtype, movedAway(x, y))),
};

/**
 * Makes one entry for each side, such as fly-in-left and fly-in-top. EFFECTS calls this while the
 * module loads, so SIDES and the behaviours that are constants have to stay above EFFECTS;
 * function declarations may stand below.
 */
function forSides(family: string, make: (side: Side) => EffectSpec): Record<string, EffectSpec> {
  return Object.fromEntries(Object.entries(SIDES).map(([name, side]) => [`${family}-${name}`, make(side)]));
}

/**
 * The target is made visible first, without which the other parts would play on a hidden box. With
 * no parts, as for appear, that is the whole effect and its length doesn't matter.
 */
function entrance(presetId: number, subtype: number, ...parts: Behaviours[]): EffectSpec {
  return {
    presetClass: 'entr',
    presetId,
    subtype,
    behaviours: together((target) => seen(target, true), ...parts),
  };
}

/**
 * Leaves the visibility alone, because the target is on the slide before and after.
 */
function emphasis(presetId: number, subtype: number, ...parts: Behaviours[]): EffectSpec {
  return { presetClass: 'emph', presetId, subtype, behaviours: together(...parts) };
}

/** The target is hidden when all is over. */
function exit(presetId: number, subtype: number, ...parts: Behaviours[]): EffectSpec {
  // Hiding takes 1 ms and so starts 1 ms before the end: in an exit of 500 ms it waits for 499.
  // Any earlier, it would cut the other parts short. With no parts it happens at once.
  const hide: Behaviours = (target, ms) => seen(target, false, parts.length ? ms - 1 : 0);
  return { presetClass: 'exit', presetId, subtype, behaviours: together(...parts, hide) };
}

/**
 * Each part gets the whole length; one that has to start later or end sooner works that out
 * itself, as hide and shake do.
 */
function together(...parts: Behaviours[]): Behaviours {
  return (target, ms) => parts.map((part) => part(target, ms)).join('');
}

/**
 * Visibility switches and doesn't run, hence the fixed 1 ms.
 */
function seen(target: string, isSeen: boolean, delay = 0): string {
  const value = `<p:to><p:strVal val="${isSeen ? 'visible' : 'hidden'}"/></p:to>`;
  return `<p:set>${behaviour(target, 1, 'style.visibility', { delay })}${value}</p:set>`;
}

/**
 * A time is handed on in any case, so that behaviour doesn't fall back on its hold; the lone space
 * is trimmed away there. A given time needs its leading space, as it follows another attribute.
 */
function filter(target: string, ms: number, way: 'in' | 'out', name: string, time = ''): string {
  const played = behaviour(target, ms, '', { time: time || ' ' });
  return `<p:animEffect transition="${way}" filter="${name}">${played}</p:animEffect>`;
}

/**
 * Two points in time, 0 and 100000, which is 100% in thousandths, with a straight line between
 * them.
 */
function change(target: string, ms: number, name: string, from: string, to: string): string {
  const values = [from, to].map(
    (value, at) => `<p:tav tm="${at * 100000}"><p:val><p:strVal val="${value}"/></p:val></p:tav>`,
  );
  return `<p:anim calcmode="lin" valueType="num">${behaviour(target, ms, name)}<p:tavLst>${values.join('')}</p:tavLst></p:anim>`;
}

/**
 * In thousandths of a percent: 105 is written as 105000. With andBack the way back takes as long
 * again, so pulse passes half its length.
 */
function scaled(target: string, ms: number, percent: number, andBack = false): string {
  const by = `<p:by x="${percent * 1000}" y="${percent * 1000}"/>`;
  const time = ` fill="hold"${andBack ? ' autoRev="1"' : ''}`;
  return `<p:animScale>${behaviour(target, ms, '', { time })}${by}</p:animScale>`;
}

/**
 * Angles are in 60000ths of a degree, so a full turn is 21600000. Turns add up: the five of shake
 * lead to 2, -2, 2, -2 and 0 degrees, which leaves the box straight.
 */
function turned(target: string, degrees: number, ms: number, delay = 0): string {
  return `<p:animRot by="${degrees * 60000}">${behaviour(target, ms, 'r', { delay })}</p:animRot>`;
}

/**
 * Half the time goes to the new colour and half back from it; nothing of it is held afterwards.
 */
function coloured(target: string, ms: number): string {
  const played = behaviour(target, ms / 2, 'style.color', { time: ' fill="remove" autoRev="1"' });
  return `<p:animClr clrSpc="rgb" dir="cw">${played}<p:to><a:srgbClr val="F6B21B"/></p:to></p:animClr>`;
}

/**
 * The target is finished markup and not an id. The order of timing, target and attribute names is
 * fixed by the file format.
 */
function behaviour(
  target: string,
  ms: number,
  attribute: string,
  { delay, time = ' fill="hold"' }: { delay?: number; time?: string } = {},
): string {
  // No delay and a delay of 0 differ: only the second writes a start condition. Halves and fifths
  // of a length can be fractions, so times are rounded.
  const wait = delay === undefined ? '' : `<p:stCondLst><p:cond delay="${Math.round(delay)}"/></p:stCondLst>`;
  const names = attribute && `<p:attrNameLst><p:attrName>${attribute}</p:attrName></p:attrNameLst>`;
  return `<p:cBhvr><p:cTn dur="${Math.round(ms)}"${time.trimEnd()}>${wait}</p:cTn>${target}${names}</p:cBhvr>`;
}
