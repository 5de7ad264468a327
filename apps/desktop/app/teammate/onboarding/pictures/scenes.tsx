// One drawing for each step.
import type { ReactNode } from 'react';
import { type DeviceLabel, isHandheld } from '../steps/devices/device-label.ts';
import { Btn, Bubble, Done, Folder, Laptop, Lock, Mark, Paper, Person, Placed, Scene, Way } from './pieces.tsx';

/** Somebody says what they need, and it comes. */
export function AskPicture(): ReactNode {
  // Source order decides what covers what, while at decides when a piece arrives: the way is
  // painted first but comes fourth. The paper inside the folder is placed from the folder's middle
  // and shares its scale, so it is drawn at 0.72 × 1.15, about 0.83.
  return (
    <Scene>
      <Way d="M150 128C200 150 250 150 300 118" at={3} />
      <Person x={92} y={118} />
      <Bubble x={124} y={34} words={[84, 52]} tone="accent" at={1} />
      <Folder x={368} y={104} at={2} scale={1.15}>
        <Paper x={-8} y={-20} turn={-5} scale={0.72} />
      </Folder>
      <Paper x={246} y={128} turn={8} scale={0.6} at={4} lines={4} />
    </Scene>
  );
}

/** Three folders, of which one is chosen. */
export function FoldersPicture(): ReactNode {
  // The tick comes last in the source because it overlaps the chosen folder's lower right corner,
  // which lies near 302, 143 after scaling by 1.3.
  return (
    <Scene>
      <Folder x={122} y={108} tone="quiet" />
      <Folder x={358} y={108} tone="quiet" at={1} />
      <Folder x={240} y={96} scale={1.3} at={2}>
        <Paper x={-12} y={-18} turn={-6} scale={0.66} />
        <Paper x={16} y={-20} turn={5} scale={0.66} />
      </Folder>
      <Done x={298} y={140} at={4} />
    </Scene>
  );
}

/** What only its owner opens. */
export function OwnPicture(): ReactNode {
  // The person has a radius of 24 × 1.15, about 28, and reaches some 6 units over the folder's
  // left edge, so it has to follow the folder to stand in front.
  return (
    <Scene>
      <Folder x={262} y={98} scale={1.35} tone="quiet">
        <Paper x={-14} y={-18} turn={-5} scale={0.66} />
        <Paper x={14} y={-21} turn={6} scale={0.66} />
      </Folder>
      <Person x={176} y={118} scale={1.15} tone="accent" at={2} />
      <Lock x={322} y={142} at={3} />
    </Scene>
  );
}

/** A file on its way: straight on, or past its owner first. */
export function SendingPicture({ auto }: { auto: boolean }): ReactNode {
  // The way breaks between 200 and 280 for the card, which spans 198 to 282 and so hides both
  // loose ends. A change of auto mounts the middle piece anew, while the folder and the person
  // stay mounted and the way just gets another path.
  return (
    <Scene>
      <Way d={auto ? 'M128 96H352' : 'M128 96H200M280 96H352'} />
      <Folder x={88} y={98} />
      <Person x={392} y={96} scale={1.2} at={1} />
      {auto ? (
        <Paper key="auto" x={240} y={96} turn={4} scale={0.72} at={1} />
      ) : (
        <Placed key="ask" x={240} y={90} at={1}>
          <rect className="tmo-paper" x={-42} y={-50} width={84} height={104} rx={12} />
          <path className="tmo-words" data-tone="accent" d="M-26 -32h34" />
          <path className="tmo-words" d="M-26 -18h52M-26 -6h40" />
          <rect
            className="tmo-spot-line"
            x={-26}
            y={16}
            width={52}
            height={22}
            rx={11}
            fill="var(--ds-accent)"
          />
          <path className="tmo-spot-mark" d="M-5 27l4 4l7 -8" />
        </Placed>
      )}
    </Scene>
  );
}

/** Some papers stay until their owner says so. */
export function RulesPicture(): ReactNode {
  // The middle paper is the one that is locked: the lock sits on its lower right corner and
  // arrives after it. Paper has six line widths, so a value of lines above 6 would add nothing.
  return (
    <Scene>
      <Paper x={148} y={98} turn={-7} />
      <Paper x={332} y={98} turn={7} at={1} />
      <Paper x={240} y={90} scale={1.2} tone="accent" lines={5} at={2} />
      <Lock x={276} y={132} at={4} />
    </Scene>
  );
}

/**
 * The disc arrives after the laptop yet must stay first in the source, or it would cover the
 * screen. The mark stands inside the laptop and takes its scale too, 0.8 × 0.85 = 0.68.
 */
export function LoginPicture(): ReactNode {
  return (
    <Scene>
      <Placed x={240} y={78} at={2}>
        <circle r={74} fill="var(--ds-accent-soft)" />
      </Placed>
      <Laptop x={240} y={110} scale={0.85}>
        <Mark x={0} y={-4} scale={0.8} />
      </Laptop>
    </Scene>
  );
}

/**
 * A bubble's square corner is at its lower left, here 192, 81, which gives the words to the person
 * on the left. Its width follows from the longest line: 62 + 32 = 94.
 */
export function TogetherPicture(): ReactNode {
  return (
    <Scene>
      <Person x={152} y={104} scale={1.3} />
      <Person x={328} y={104} scale={1.3} tone="accent" at={1} />
      <Bubble x={192} y={36} words={[62, 40]} tone="accent" at={2} />
    </Scene>
  );
}

/** An invitation, half out of its envelope. */
export function InvitePicture(): ReactNode {
  // The envelope is two pieces with the card between them. The front has to come last to hide the
  // card's lower corners; with back and front in one group, the card would lie wholly before or
  // behind it. The mark is a child of the card, so it arrives with it.
  return (
    <Scene>
      <Placed x={240} y={112}>
        <path className="tmo-folder-back" d="M-84 -22L0 -74L84 -22V54H-84Z" />
      </Placed>
      <Placed x={240} y={78} at={2}>
        <rect className="tmo-paper" x={-62} y={-56} width={124} height={110} rx={8} />
        <Mark x={0} y={-16} />
      </Placed>
      <Placed x={240} y={112}>
        <path className="tmo-folder" d="M-84 -20L0 30L84 -20V50a8 8 0 0 1 -8 8H-76a8 8 0 0 1 -8 -8Z" />
      </Placed>
    </Scene>
  );
}

/** The places in which the search reads. */
export function SearchPicture(): ReactNode {
  // The lens is last because it lies over the inner edges of both papers. Its grip starts at 26,
  // 26, about 36.8 from the middle, just outside the rim of radius 36.
  return (
    <Scene>
      <Folder x={112} y={114} tone="quiet" scale={0.9} />
      <Folder x={372} y={114} tone="quiet" scale={0.9} at={1} />
      <Paper x={196} y={92} turn={-5} at={1} />
      <Paper x={284} y={92} turn={6} at={2} />
      <Placed x={240} y={92} at={3}>
        <circle className="tmo-lens" r={36} />
        <path className="tmo-lens-grip" d="M26 26L48 48" />
        <path className="tmo-words" data-tone="accent" d="M-16 -7h32M-16 6h22" />
      </Placed>
    </Scene>
  );
}

/** A line that is typed, and what it finds. */
export function FoundPicture(): ReactNode {
  // Field and result share a middle and a width, so their edges line up at 90 and 390. The caret
  // stands 10 units after the typed line, which ends at -26; move both together.
  return (
    <Scene>
      <Placed x={240} y={46}>
        <rect className="tmo-paper" data-tone="accent" x={-150} y={-21} width={300} height={42} rx={21} />
        <circle className="tmo-lens" cx={-126} cy={-2} r={6} />
        <path className="tmo-lens" d="M-121.5 2.5l5 5" />
        <path className="tmo-words" d="M-100 0h74" />
        <path className="tmo-caret" d="M-16 -9v18" />
      </Placed>
      <Placed x={240} y={116} at={2}>
        <rect className="tmo-paper" x={-150} y={-34} width={300} height={68} rx={12} />
        <rect className="tmo-folder" x={-138} y={-24} width={38} height={48} rx={5} />
        <path className="tmo-words" data-tone="accent" d="M-84 -9h96" />
        <path className="tmo-words" d="M-84 9h150" />
      </Placed>
      <Done x={380} y={116} at={4} />
    </Scene>
  );
}

/** This computer, and the device that has just joined it. */
export function LinkedMoment({ label }: { label: DeviceLabel }): ReactNode {
  // The tick sits halfway along the way, (252 + 324) / 2 = 288, and is painted over it once both
  // devices are there. Either shape of the second device begins a little right of 324, so the way
  // fits both.
  return (
    <Scene>
      <Way d="M252 88H324" at={1} />
      <Laptop x={158} y={88} scale={0.9}>
        <Mark x={0} y={-4} scale={0.8} />
      </Laptop>
      {isHandheld(label) ? (
        <Placed x={362} y={88} at={2}>
          <rect className="tmo-paper" x={-27} y={-54} width={54} height={110} rx={11} />
          <path className="tmo-words" d="M-7 46h14" />
        </Placed>
      ) : (
        <Laptop x={390} y={96} scale={0.6} at={2} />
      )}
      <Done x={288} y={88} at={3} />
    </Scene>
  );
}

/**
 * The index serves as arrival order, as tilt (-4, 0 and 4 degrees) and to pick out the middle
 * card. Spreading false adds no props, so the outer persons get no tone at all.
 */
export function FacesPicture(): ReactNode {
  return (
    <Scene>
      {[132, 240, 348].map((x, at) => (
        <Placed key={x} x={x} y={92} turn={(at - 1) * 4} at={at}>
          <rect className="tmo-paper" x={-46} y={-54} width={92} height={108} rx={6} />
          <rect x={-38} y={-46} width={76} height={72} rx={4} fill="var(--ds-accent-soft)" />
          <Person x={0} y={-8} scale={1.1} {...(at === 1 && { tone: 'accent' })} />
          <path className="tmo-words" data-tone={at === 1 ? 'accent' : undefined} d="M-18 40h36" />
        </Placed>
      ))}
    </Scene>
  );
}

/** The question of the system or the browser, with the answer to give. */
export function QuestionPicture({ no, yes }: { no: string; yes: string }): ReactNode {
  // The second button starts 16 units after the first: -130 + width + 16 is width - 114. An
  // 11-letter no is 107.2 wide, which puts yes at -6.8. The ring adds 6 more, so the two widths
  // may sum to 258 before it crosses the card's edge.
  return (
    <Scene>
      <Placed x={240} y={90}>
        <rect className="tmo-paper" x={-150} y={-72} width={300} height={144} rx={14} />
        <Lock x={-118} y={-42} />
        <path className="tmo-words" d="M-90 -48h150M-90 -34h104" />
        <path className="tmo-words" data-tone="quiet" d="M-126 -6h220" />
        <Btn x={-130} y={24} width={widthOf(no)} label={no} />
        <Btn x={widthOf(no) - 114} y={24} width={widthOf(yes)} label={yes} primary ring />
      </Placed>
    </Scene>
  );
}

/** Of a button around its label. */
function widthOf(label: string): number {
  // An estimate from the count of characters, not a measurement. Up to six characters get the
  // minimum of 72, since 28 + 6 × 7.2 is 71.2; seven give 78.4.
  return Math.max(72, 28 + label.length * 7.2);
}
