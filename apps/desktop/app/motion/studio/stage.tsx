// The stage of the studio. Another script is another player: the new one is drawn behind the old one and takes over at the same
// moment of the same scene, so that a word changes as if it had been written there.
import { type MouseEvent, type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { MotionPlayer, MotionPlayerApi } from '#shared/motion/explainer/dom/player-api.ts';
import type { ExplainerScript } from '#shared/motion/explainer/script.ts';
import { sceneIndexAt } from '#shared/motion/explainer/timing.ts';
import { isRtlLocale } from '../../core/words/locales.ts';
import { releasePlayer } from '../player/load-runtime.ts';
import { withClips } from '../player/media-files.ts';
import { lookTime } from './stills.tsx';
import { type StudioClock, useStudioClock } from './studio-clock.ts';

export interface StudioStageProps {
  runtime: MotionPlayerApi;
  script: ExplainerScript;
  /** Of the explainer's page: its clips lie there. */
  folder: string;
  clock: StudioClock;
  /** Hears of each player that has taken over. */
  onPlayer(player: MotionPlayer): void;
  /** A text was clicked while the film rests. Answers whether there is a field for it. */
  onText(sceneId: string, text: string): boolean;
}

export function StudioStage(props: StudioStageProps): ReactNode {
  const { runtime, script, folder, clock } = props;
  const host = useRef<HTMLDivElement>(null);
  const shown = useRef<{ player: MotionPlayer; leave(): void } | null>(null);
  const announce = useEffectEvent((player: MotionPlayer) => props.onPlayer(player));

  useEffect(() => {
    let isWanted = true;
    const show = async (playable: ExplainerScript) => {
      const before = shown.current;
      const player = runtime.mount(host.current!, playable, {
        lang: script.lang,
        captions: before?.player.captions,
      });
      player.root.classList.add('vs-coming');
      await player.ready;
      if (!isWanted) return releasePlayer(runtime, player);
      takeOver(player, before?.player ?? null);
      before?.leave();
      const unfollow = clock.follow(player);
      shown.current = {
        player,
        leave() {
          unfollow();
          releasePlayer(runtime, player);
        },
      };
      player.root.classList.remove('vs-coming');
      announce(player);
    };
    void (async () => {
      const files = withClips(script, folder);
      // The first picture doesn't wait for voices and films.
      if (!shown.current && hasFiles(script)) await show(withoutFiles(script));
      const playable = await files;
      if (isWanted) await show(playable);
    })();
    return () => {
      isWanted = false;
    };
  }, [runtime, script, folder, clock]);
  useEffect(
    () => () => {
      shown.current?.leave();
      shown.current = null;
    },
    [],
  );

  const pickText = (event: MouseEvent) => {
    const { player } = shown.current ?? {};
    const found = player && !player.playing ? textAt(event.target as Element) : null;
    if (!player || !found) return;
    const scene = found.sceneId ?? player.scenes[sceneIndexAt(player.scenes, player.t)]?.sc.id ?? '';
    if (!props.onText(scene, found.text)) return;
    event.preventDefault();
    event.stopPropagation();
  };
  // The film reads as its own language does, not as the app.
  const dir = isRtlLocale(script.lang.split('-')[0]!) ? 'rtl' : 'ltr';
  return <div ref={host} className="vs-film" dir={dir} onClickCapture={pickText} />;
}

const HINT_MS = 9000;

/** Says once what can be done on the stage. */
export function StageHint({ text, clock }: { text: string; clock: StudioClock }): ReactNode {
  const { playing } = useStudioClock(clock);
  const [isGone, setGone] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setGone(true), HINT_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    !isGone && (
      <p className="vs-hint" aria-hidden="true" hidden={playing}>
        <b>T</b>
        {text}
      </p>
    )
  );
}

function hasFiles({ scenes }: ExplainerScript): boolean {
  return scenes.some(({ audio, film }) => audio || film);
}

/** It takes as long as the whole one. */
function withoutFiles(script: ExplainerScript): ExplainerScript {
  const scenes = script.scenes.map(({ film: _film, ...scene }) => ({
    ...scene,
    ...(scene.audio && { audio: 'live' }),
  }));
  return { ...script, scenes };
}

function takeOver(player: MotionPlayer, before: MotionPlayer | null): void {
  player._emit = () => {};
  const { play } = player;
  // A scene that is being looked at is played from its beginning.
  player.play = () => {
    const scene = player.scenes[sceneIndexAt(player.scenes, player.t)];
    if (scene && Math.abs(player.t - lookTime(scene)) < 0.01) player.render(scene.start);
    play();
  };
  player.render(before ? sameMoment(player, before) : player.scenes[0] ? lookTime(player.scenes[0]) : 0);
  if (!before) return;
  player.voice = before.voice;
  if (before.root.contains(document.activeElement)) player.root.focus({ preventScroll: true });
  if (before.playing) play();
}

function sameMoment({ scenes }: MotionPlayer, before: MotionPlayer): number {
  const old = before.scenes[sceneIndexAt(before.scenes, before.t)];
  const scene = scenes.find(({ sc }) => sc.id === old?.sc.id);
  if (!old || !scene) return scenes[0] ? lookTime(scenes[0]) : 0;
  const isLookedAt = Math.abs(before.t - lookTime(old)) < 0.01;
  return isLookedAt ? lookTime(scene) : Math.min(scene.start + before.t - old.start, lookTime(scene));
}

const TEXTS = '.lxm-caption, b, li > span, h1, h2, h3, p, li, .lxm-answers button, svg text';

function textAt(el: Element): { sceneId: string | null; text: string } | null {
  const text = el.closest('.lxm-stage, .lxm-caption') ? el.closest(TEXTS)?.textContent?.trim() : '';
  return text ? { text, sceneId: el.closest<HTMLElement>('.lxm-scene')?.dataset.scene ?? null } : null;
}
