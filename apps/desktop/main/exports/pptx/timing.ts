// The timing of a slide: its effects as the tree of clicks, of what follows on each, and of what begins together.
import type { SlideEffect } from './slide-effects.ts';
import type { SlideSounds } from './transitions.ts';

/** Empty when nothing moves. `texts` holds the paragraphs of the slide's texts by the ids of their shapes. */
export function timingXml(
  effects: readonly SlideEffect[],
  texts: ReadonlyMap<number, readonly string[]>,
  sounds: SlideSounds,
): string {
  if (!effects.length) return '';
  // Worked out for all effects beforehand, since the group of one depends on those before it on
  // the same text.
  const builds = buildsOf(effects, texts);
  const clicks = clicksOf(effects).map((steps, at) => {
    // The first group needs no click when its first effect is to start with or after something:
    // there is nothing before it but the slide itself.
    const isAtOnce = !at && steps[0]![0]!.start !== 'click';
    let delay = 0;
    const played = steps.map((step) => {
      const markup = step.map((effect) => effectXml(effect, texts, builds, sounds)).join('');
      const group = together(`<p:cond delay="${delay}"/>`, markup);
      // The next step waits for the longest effect of this one. With 400 and 900 side by side it
      // begins at 900; the delay starts from 0 again at each click.
      delay += Math.max(...step.map(({ ms }) => ms));
      return group;
    });
    // Node 2 is the main sequence, because `numbered` counts in the order of the markup and only
    // the root comes before it. Another node put ahead of the sequence would make this point to
    // the wrong one.
    const atOnce = isAtOnce ? '<p:cond evt="onBegin" delay="0"><p:tn val="2"/></p:cond>' : '';
    return together(`<p:cond delay="indefinite"/>${atOnce}`, played.join(''));
  });
  // Paragraphs that come one by one share a single build object, and the set leaves one entry for
  // it.
  const listed = [...new Set(builds.values())].map(
    ({ spid, group, byParagraph }) =>
      `<p:bldP spid="${spid}" grpId="${group}"${byParagraph ? ' build="p"' : ''}/>`,
  );
  // Numbering comes last, when the whole tree is joined, as ids have to be unique across all
  // clicks.
  return numbered(
    '<p:timing><p:tnLst><p:par><p:cTn dur="indefinite" restart="never" nodeType="tmRoot"><p:childTnLst>' +
      '<p:seq concurrent="1" nextAc="seek"><p:cTn dur="indefinite" nodeType="mainSeq"><p:childTnLst>' +
      `${clicks.join('')}</p:childTnLst></p:cTn>` +
      `<p:prevCondLst>${onSlide('onPrev')}</p:prevCondLst><p:nextCondLst>${onSlide('onNext')}</p:nextCondLst>` +
      '</p:seq></p:childTnLst></p:cTn></p:par></p:tnLst>' +
      `${listed.length ? `<p:bldLst>${listed.join('')}</p:bldLst>` : ''}</p:timing>`,
  );
}

/** For each click, what follows one after another; in each of these, what begins together. */
function clicksOf(effects: readonly SlideEffect[]): SlideEffect[][][] {
  const clicks: SlideEffect[][][] = [];
  for (const effect of effects) {
    // An effect that comes first opens a group whatever its start is. So the later branches find a
    // group with at least one step, and no step is ever empty.
    if (effect.start === 'click' || !clicks.length) clicks.push([[effect]]);
    else if (effect.start === 'after') clicks.at(-1)!.push([effect]);
    else clicks.at(-1)!.at(-1)!.push(effect);
  }
  return clicks;
}

/** One passage of a text through an effect, whole or paragraph by paragraph. A text that comes and goes has two. */
interface TextBuild {
  spid: number;
  group: number;
  byParagraph: boolean;
  /** The last paragraph so far. */
  para: number;
}

function buildsOf(
  effects: readonly SlideEffect[],
  texts: ReadonlyMap<number, unknown>,
): Map<SlideEffect, TextBuild> {
  // The build that each text is in at present, by the id of its shape; `builds` keeps the one that
  // each effect belongs to.
  const latest = new Map<number, TextBuild>();
  const builds = new Map<SlideEffect, TextBuild>();
  for (const effect of effects) {
    const { spid, para = -1 } = effect.target;
    // Shapes without text get no build, and so neither a `grpId` nor an entry in the list.
    if (!texts.has(spid)) continue;
    let build = latest.get(spid);
    // Paragraphs in rising order go on with the same build. The same one again, an earlier one or
    // the whole text begins the next group: 0, 1, 0 are in groups 0, 0, 1. The object is changed
    // in place, so earlier effects keep pointing to it.
    if (build?.byParagraph && para > build.para) build.para = para;
    else build = { spid, group: build ? build.group + 1 : 0, byParagraph: para >= 0, para };
    latest.set(spid, build);
    builds.set(effect, build);
  }
  return builds;
}

const NODES = { click: 'clickEffect', with: 'withEffect', after: 'afterEffect' } as const;

function effectXml(
  effect: SlideEffect,
  texts: ReadonlyMap<number, readonly string[]>,
  builds: ReadonlyMap<SlideEffect, TextBuild>,
  sounds: SlideSounds,
): string {
  const { start, spec, ms, target, sound } = effect;
  const { spid, para } = target;
  const paragraphs = texts.get(spid);
  const part = para === undefined ? '' : `<p:txEl><p:pRg st="${para}" end="${para}"/></p:txEl>`;
  const aim = `<p:tgtEl><p:spTgt spid="${spid}">${part}</p:spTgt></p:tgtEl>`;
  // Spreading counts code points, so a sign made of a surrogate pair is one letter. An unknown
  // shape or paragraph has none.
  const letters = [...(para === undefined ? (paragraphs ?? []).join('') : (paragraphs?.[para] ?? ''))].length;
  // The time is that of the whole text, so it is shared among the letters: 800 ms for 8 letters
  // make 100 each. The lower bound of 1 avoids a division by zero.
  const pause = Math.round(ms / Math.max(letters, 1));
  const iterate = spec.byLetter && letters ? `<p:iterate type="lt"><p:tmAbs val="${pause}"/></p:iterate>` : '';
  // An effect whose sound has no file in the map is written without it.
  const file = sound && sounds.get(sound);
  const build = builds.get(effect);
  return (
    `<p:par><p:cTn presetID="${spec.presetId}" presetClass="${spec.presetClass}" presetSubtype="${spec.subtype}"` +
    ` fill="hold"${build ? ` grpId="${build.group}"` : ''} nodeType="${NODES[start]}">` +
    `<p:stCondLst><p:cond delay="0"/></p:stCondLst>${iterate}` +
    `<p:childTnLst>${spec.behaviours(aim, ms)}</p:childTnLst>` +
    `${file ? soundXml(file, `${sound}.wav`) : ''}</p:cTn></p:par>`
  );
}

/**
 * The sound hangs below its effect and begins when that node does. The effect's id isn't known
 * yet, so a placeholder is written for `numbered` to fill in.
 */
function soundXml(file: string, name: string): string {
  return (
    '<p:subTnLst><p:audio><p:cMediaNode><p:cTn display="0" masterRel="sameClick">' +
    `<p:stCondLst><p:cond evt="begin" delay="0"><p:tn val="${EFFECT_ID}"/></p:cond></p:stCondLst>` +
    `<p:endCondLst>${onSlide('onStopAudio')}</p:endCondLst></p:cTn>` +
    `<p:tgtEl><p:sndTgt r:embed="${file}" name="${name}"/></p:tgtEl></p:cMediaNode></p:audio></p:subTnLst>`
  );
}

function together(starts: string, children: string): string {
  return `<p:par><p:cTn fill="hold"><p:stCondLst>${starts}</p:stCondLst><p:childTnLst>${children}</p:childTnLst></p:cTn></p:par>`;
}

function onSlide(event: string): string {
  return `<p:cond evt="${event}" delay="0"><p:tgtEl><p:sldTgt/></p:tgtEl></p:cond>`;
}

/** Stands for the id of the effect that it is in. */
const EFFECT_ID = '@effect';

/** Gives every node its id, from 1 in the order of the markup. */
function numbered(timing: string): string {
  let id = 0;
  let effect = 0;
  // One pass from left to right is enough: the placeholder stands inside its effect, after that
  // node's own start. Nodes without a preset, such as the sound's own, raise `id` but leave
  // `effect` alone, so the placeholder still gets the id of the effect around it.
  return timing.replace(/<p:cTn (presetID)?|@effect/g, (found, isEffect) => {
    if (found === EFFECT_ID) return String(effect);
    id++;
    if (isEffect) effect = id;
    return `<p:cTn id="${id}" ${isEffect ?? ''}`;
  });
}
