// A small game that Vyr has made, and who has played it best.
import { Apple, Carrot, Cat, Cherry, Drum, Fish, Guitar, type LucideIcon, Shell, Umbrella } from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import { STAGE_UI } from '../stage-words.ts';
import type { StageBlock, StagePicture, StagePlayer, StageState } from '../steps.ts';
import { useStageUi } from './stage-ui.ts';

/**
 * Shows a game either as its current round of pictures or, once the state's `board` is set, as a
 * ranking. Round and picked picture come from the state. The ranking puts the visitor's own
 * made-up result among the players that the block lists, and sorts them afresh on each render.
 */
export type GameBlockData = Extract<StageBlock, { kind: 'game' }>;

/**
 * Also decides the visitor's place among players with the same score, where the shorter time goes
 * first.
 */
const OWN_TIME = '0:29';

const PICTURES: Readonly<Record<StagePicture, LucideIcon>> = {
  apple: Apple,
  carrot: Carrot,
  cherry: Cherry,
  fish: Fish,
  shell: Shell,
  cat: Cat,
  umbrella: Umbrella,
  guitar: Guitar,
  drum: Drum,
};

export function GameBlock({ b, st }: { b: GameBlockData; st: StageState }): ReactNode {
  if (st.board) return <Leaderboard b={b} name={st.phoneName} />;
  // Both 0 and 1 show the first round, and 3 shows the third. `game` must not go beyond the number
  // of rounds, as there would be no pictures to read.
  const round = b.rounds[Math.max(0, st.game - 1)]!;
  return (
    <div className="stg-card stg-game">
      <header>
        <b>{b.title}</b>
        <small dir="ltr">
          {Math.max(1, st.game)} / {b.rounds.length}
        </small>
      </header>
      <div className="stg-picks">
        {round.pictures.map((picture, at) => {
          const Picture = PICTURES[picture];
          // `chip` is also the chosen answer of a quiz, so it counts here only once `game` is
          // above 0. It starts from 1: a 2 marks the second picture.
          return (
            <span key={picture} data-picked={(st.game > 0 && st.chip === at + 1) || undefined}>
              <Picture size="1em" strokeWidth={1.4} aria-hidden="true" />
            </span>
          );
        })}
      </div>
    </div>
  );
}

/** `name` is the visitor's; without one they are called so. */
export function Leaderboard({ b, name }: { b: GameBlockData; name: string }): ReactNode {
  const { s, lang } = useStageUi();
  // Ten points for each round, so a game of three rounds gives the visitor 30.
  const own: StagePlayer = { name: name || s(STAGE_UI.player), score: 10 * b.rounds.length, time: OWN_TIME };
  // Higher scores first, then times compared as text, which puts "0:29" before "0:34". The sort is
  // stable, so on a full tie the visitor, who is first in the list, stays ahead.
  const rows = [own, ...(b.board ?? [])].toSorted(
    (one, other) => other.score - one.score || one.time.localeCompare(other.time, lang.locale),
  );
  // `toSorted` copies the list but keeps the same player objects, so comparing with `own` finds
  // the visitor's row even if another player has the same name.
  return (
    <div className="stg-card stg-board">
      <header>
        <b>
          {b.title} · {s(STAGE_UI.leaderboard)}
        </b>
        <small className="stg-live">{s(STAGE_UI.live)}</small>
      </header>
      <ol>
        {rows.map((player, place) => (
          <li key={place} data-own={player === own || undefined} style={{ '--i': place } as CSSProperties}>
            <span>{place === 0 ? '🏆' : place + 1}</span>
            <i className="stg-face">{[...player.name][0]}</i>
            <b>{player.name}</b>
            {player === own && <small className="stg-new">{s(STAGE_UI.newScore)}</small>}
            <span dir="ltr">{player.time}</span>
            <strong>{player.score}</strong>
          </li>
        ))}
      </ol>
    </div>
  );
}
