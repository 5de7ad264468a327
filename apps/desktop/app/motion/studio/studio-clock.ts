// The time of the film on the stage, for whatever moves along with it.
import type { MotionPlayer } from '#shared/motion/explainer/dom/player-api.ts';
import { createStore, type Store, useStore } from '../../core/store.ts';

export interface StudioTime {
  playing: boolean;
  t: number;
}

export interface StudioClock extends Store<StudioTime> {
  /** Goes by this player from now on, until the function that it answers is called. */
  follow(player: MotionPlayer): () => void;
}

export function createStudioClock(): StudioClock {
  const time = createStore<StudioTime>({ playing: false, t: 0 });
  return {
    ...time,
    follow(player) {
      let frame = 0;
      const tell = () => {
        const { playing, t } = player;
        const now = time.get();
        if (now.playing !== playing || now.t !== t) time.set({ playing, t });
      };
      const run = () => {
        tell();
        if (player.playing) frame = requestAnimationFrame(run);
      };
      // A player says by its class whether it plays, and draws whatever moment is sought.
      const states = new MutationObserver(() => {
        cancelAnimationFrame(frame);
        run();
      });
      states.observe(player.root, { attributeFilter: ['class'] });
      const { render } = player;
      player.render = (seconds) => {
        render(seconds);
        tell();
      };
      run();
      return () => {
        cancelAnimationFrame(frame);
        states.disconnect();
        player.render = render;
      };
    },
  };
}

export function useStudioClock(clock: StudioClock): StudioTime {
  return useStore(clock);
}
