// Phones ask a page what its sounds are for. While ours play, they lie over whatever else is heard, and stop no music;
// afterwards the page says again what it said before.

interface AudioSession {
  type: string;
}

type SessionView = Pick<Window, 'document' | 'setTimeout'> & {
  navigator: Navigator & { audioSession?: AudioSession };
  speechSynthesis?: Pick<SpeechSynthesis, 'speaking'>;
};

const TAIL_MS = 50;

/** Gives the function that borrows the session for so many milliseconds. */
export function audioSessionLender(view: SessionView): (ms: number) => void {
  let lease: { type: string; held: number; onPlay(): void } | null = null;

  function release(): void {
    if (!lease) return;
    const { type, onPlay } = lease;
    lease = null;
    try {
      view.document.removeEventListener('play', onPlay, true);
      const session = view.navigator.audioSession;
      if (session?.type === 'ambient') session.type = type;
    } catch {
      // Nothing is lent any more.
    }
  }

  /** The sounds can play without it. */
  function borrow(ms: number): void {
    const session = view.navigator.audioSession;
    if (!session) return;
    if (!lease) {
      if (session.type !== 'auto' || isOtherPlaying(view)) return;
      lease = { type: session.type, held: 0, onPlay: release };
      view.document.addEventListener('play', release, true);
      session.type = 'ambient';
    }
    const mine = lease;
    mine.held++;
    view.setTimeout(() => {
      if (--mine.held <= 0 && lease === mine) release();
    }, ms + TAIL_MS);
  }

  return (ms) => {
    try {
      borrow(ms);
    } catch {
      release();
    }
  };
}

function isOtherPlaying({ document, speechSynthesis }: SessionView): boolean {
  const media = [...document.querySelectorAll<HTMLMediaElement>('audio, video')];
  return speechSynthesis?.speaking === true || media.some(({ paused, ended }) => !paused && !ended);
}
