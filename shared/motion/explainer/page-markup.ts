// Writes an explainer as a page of its own: it plays there, can be edited, and reads as a storyboard where no script runs.
import { escapeHtml } from '../../text/escape-html.ts';
import { narrationHash } from './narration-hash.ts';
import { MOTION_PLAYER_FILES } from './player-files.ts';
import type { ExplainerScene, ExplainerScript } from './script.ts';
import { pageColours } from './themes.ts';

/**
 * Both settings may be left out, and explainerPage then fills in its defaults. A default replaces
 * only undefined, so an empty voice is written as it is.
 */
export interface PageSettings {
  /** False: its lines are only shown. */
  narrated?: boolean;
  /** Who speaks, such as "warm-female". */
  voice?: string;
}

/** Clips, films and posters are named as they lie beside the page. */
export function explainerPage(
  script: ExplainerScript,
  { narrated = true, voice = 'warm-female' }: PageSettings = {},
): string {
  const { title, lang, theme, scenes } = script;
  const { css, icons, script: player } = MOTION_PLAYER_FILES;
  // The flag has to be read here, because dataOf drops `_kit3d` from the data: the attribute on
  // the main element is what carries it into the page. One scene with a model is enough to set it.
  const hasModels = script._kit3d === true || scenes.some(({ visual }) => visual?.model3d);
  const attributes = [
    ...[
      'data-lxm-root',
      `data-lxm-narration="${narrated ? 'on' : 'off'}"`,
      `data-lxm-voice="${escapeHtml(voice)}"`,
    ],
    ...(hasModels ? ['data-lxm-3d="kit"'] : []),
  ];
  // Both scripts are deferred, so they run after the page is parsed, with the data and the cards
  // in place, and in the order written: icons before the player. Texts go through escapeHtml, but
  // the JSON doesn't, since entities aren't decoded inside a script element; dataOf has its own
  // escaping.
  return `<!doctype html>
<html lang="${escapeHtml(lang)}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(title)}</title>
<link rel="stylesheet" href="${css}">
<style>${look(theme)}</style>
<script defer src="${icons}"></script>
<script defer src="${player}"></script>
</head>
<body>
<main ${attributes.join(' ')}>
<script type="application/json" data-lxm-data>${dataOf(script)}</script>
<header class="lxm-doc-head">
<h1 data-lxm-text="title">${escapeHtml(title)}</h1>
</header>
<ol class="lxm-sb">
${scenes.map(card).join('\n')}
</ol>
</main>
</body>
</html>
`;
}

/** A clip belongs to the words that it says. */
function dataOf({ scenes, recordedWith: _with, _kit3d, ...script }: ExplainerScript): string {
  // A recorded clip moves into `clips` together with the hash of the words it was made for, so a
  // later change of the narration can be noticed. With audio "a.mp3" and audioDur 2 the scene gets
  // src "a.mp3" and dur 2. A "live" clip has only a length and no address, so it is dropped with
  // its fields.
  const kept = scenes.map(({ audio, audioDur, _clip, ...scene }) =>
    audio && audio !== 'live'
      ? { ...scene, clips: { for: narrationHash(scene.narration ?? ''), src: audio, dur: audioDur } }
      : scene,
  );
  return JSON.stringify({ ...script, scenes: kept }).replaceAll('<', '\\u003c');
}

function card(scene: ExplainerScene, at: number): string {
  // Paths count from 0 while the card's number counts from 1: the third card shows 3 and its title
  // is "scenes.2.title".
  const path = `scenes.${at}`;
  // Gives an empty string for a missing, empty or non-string value, so optional fields can be
  // passed unchecked.
  const line = (tag: string, name: string, value: unknown, field: string) =>
    typeof value === 'string' && value
      ? `<${tag} class="lxm-sb-${name}" data-lxm-text="${path}.${field}">${escapeHtml(value)}</${tag}>`
      : '';
  // The index is taken before empty rows vanish, so paths still match the data: ['a', '', { text:
  // 'c' }] gives "points.0" and "points.2.text".
  const list = (name: string, values: unknown, field: string) => {
    const rows = (Array.isArray(values) ? values : []).map((value, index) => {
      const isPlain = typeof value === 'string';
      const text = isPlain ? value : value?.text;
      return line('li', 'item', text, `${field}.${index}${isPlain ? '' : '.text'}`);
    });
    return rows.some(Boolean) ? `<ul class="lxm-sb-${name}">${rows.join('')}</ul>` : '';
  };
  const { visual, film, left, right, check } = scene;
  // Other diagrams get an empty string here, yet keep their `data-lxm-art` element below.
  const svg = visual?.kind === 'diagram' && visual.svg?.trim().startsWith('<svg') ? visual.svg : '';
  const id = escapeHtml(scene.id);
  return [
    `<li data-lxm-scene="${id}"><span class="lxm-sb-n">${at + 1}</span>`,
    visual?.kind === 'diagram' ? `<div class="lxm-sb-art" data-lxm-art="${id}">${svg}</div>` : '',
    film?.poster ? `<img class="lxm-sb-film" src="${escapeHtml(film.poster)}" alt="">` : '',
    line('p', 'kicker', scene.kicker, 'kicker'),
    line('h2', 'title', scene.title, 'title'),
    line('p', 'center', scene.center, 'center'),
    line('p', 'date', scene.date, 'date'),
    list('points', scene.points, 'points'),
    list('points', visual?.items, 'visual.items'),
    list('points', scene.beats, 'beats'),
    line('h3', 'side', left?.title, 'left.title'),
    list('points', left?.points, 'left.points'),
    line('h3', 'side', right?.title, 'right.title'),
    list('points', right?.points, 'right.points'),
    line('p', 'question', check?.q, 'check.q'),
    list('points', check?.options, 'check.options'),
    line('p', 'note', scene.note, 'note'),
    line('p', 'said', scene.narration, 'narration'),
    '</li>',
  ].join('');
}

/** The page has the colours that it was made with; where the film plays, it takes those that the film has now. */
function look(theme: string): string {
  // The theme's name isn't written out, only its palette's colours; an unknown name gets those of
  // paper.
  return `
body{${pageColours(theme)
    .map(([name, colour]) => `${name}:${colour}`)
    .join(';')};margin:0;background:var(--lxp-bg);color:var(--lxp-ink);font:17px/1.5 Inter,system-ui,sans-serif}
[data-lxm-root]{max-width:1080px;margin:0 auto;padding:32px 20px 72px}
.lxm-doc-head h1{margin:24px 0;font:640 clamp(28px,5vw,44px)/1.12 Fraunces,Georgia,serif;text-wrap:balance}
.lxm-sb{display:grid;grid-template-columns:repeat(auto-fill,minmax(min(100%,300px),1fr));gap:18px;margin:0;padding:0;list-style:none}
.lxm-sb>li{position:relative;padding:22px;border-radius:16px;background:var(--lxp-card);overflow-wrap:anywhere}
.lxm-sb-n{display:inline-block;min-width:26px;padding:0 6px;border-radius:13px;background:var(--lxp-a);color:var(--lxp-card);font-size:14px;line-height:26px;text-align:center}
.lxm-sb :is(h2,h3,p,ul){margin:10px 0 0}
.lxm-sb h2,.lxm-sb-center{font:620 22px/1.2 Fraunces,Georgia,serif}
.lxm-sb h3{font-size:17px}
.lxm-sb-kicker,.lxm-sb-date{color:var(--lxp-a);font-size:14px;font-weight:650}
.lxm-sb ul{padding-inline-start:20px}
.lxm-sb-art svg,.lxm-sb-film{display:block;width:100%;max-height:200px;margin-top:12px;object-fit:contain}
.lxm-sb-said{padding-top:10px;border-top:1px solid color-mix(in srgb,var(--lxp-ink) 14%,transparent);font-size:15px}
`.replaceAll('\n', '');
}
