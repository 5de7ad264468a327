/*
 * Shows the agent's face in its activities, message tones and gestures, at several sizes.
 * FacePieces first draws an empty placeholder and swaps it for AllFaces once it has come into
 * view, after which the faces stay. AllFaces passes an activity, and at times a tone, to Faces,
 * which repeats the mark for each size. Gestures take another way: a chip sends an event over the
 * shared faceBus instead of setting props.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { AgentMark, type AgentMarkProps } from '../chat/face/agent-mark.tsx';
import { faceBus } from '../chat/face/face-bus.ts';
import { type FaceGesture, GESTURE_MS } from '../chat/face/gestures.ts';
import type { FaceActivity, MessageTone } from '../chat/face/pose.ts';
import { Chip } from '../core/kit/controls/chip.tsx';
import { AgentGlyph } from '../core/kit/marks/agent-glyph.tsx';
import { KitRow } from './kit-row.tsx';

const ACTIVITIES: FaceActivity[] = [
  'idle',
  'listening',
  'thinking',
  'searching',
  'recalling',
  'reading',
  'writing',
  'making',
  'drawing',
  'building',
  'error',
  'done',
  'proud',
];
const TONES: MessageTone[] = ['neutral', 'question', 'request', 'frustrated', 'excited', 'thanks'];
/**
 * Used by Faces and by Gestures, and as keys there. The 13 activities alone make 39 live marks
 * with it, so one more size adds many faces.
 */
const SIZES = [24, 32, 72];

/** Over a hundred faces: they come when somebody scrolls to them. */
export function FacePieces(): ReactNode {
  const place = useRef<HTMLDivElement>(null);
  const [isNear, setNear] = useState(false);
  // Runs after the first render, when the placeholder is there and the ref is filled, hence the
  // `!`. It runs once, as the faces need to be called up once.
  useEffect(() => {
    // Several changes may come in one call, and the last entry is the newest. `was ||` keeps the
    // answer at true: when the placeholder is removed the observer reports it as out of view,
    // which would otherwise bring it back in place of the faces.
    const watch = new IntersectionObserver((entries) =>
      setNear((was) => was || entries.at(-1)!.isIntersecting),
    );
    watch.observe(place.current!);
    return () => watch.disconnect();
  }, []);
  // The height keeps room for the faces until they come, so what follows is moved less when they
  // do.
  return isNear ? <AllFaces /> : <div ref={place} style={{ height: 1100 }} />;
}

function AllFaces(): ReactNode {
  return (
    <>
      <KitRow name="What Vyr does. Each face follows the pointer, and may be poked">
        {ACTIVITIES.map((activity) => (
          <Faces key={activity} name={activity} activity={activity} />
        ))}
      </KitRow>
      <KitRow name="Thinking about a message of each tone">
        {TONES.map((tone) => (
          <Faces key={tone} name={tone} activity="thinking" tone={tone} />
        ))}
      </KitRow>
      <Gestures />
      <KitRow name="Still, for less motion and for the past">
        {(['idle', 'thinking', 'writing', 'error', 'done'] as const).map((activity) => (
          <AgentMark key={activity} activity={activity} />
        ))}
        <AgentMark look="down" />
        <AgentGlyph />
        <AgentGlyph size={17} />
      </KitRow>
    </>
  );
}

function Gestures(): ReactNode {
  // Part of the marks' keys. A new number makes React drop the three marks and mount new ones, so
  // they begin again with `wake` and `hello`.
  const [turn, setTurn] = useState(0);
  return (
    <KitRow name="Gestures, of every face on the page">
      {SIZES.map((size) => (
        <AgentMark key={`${size} ${turn}`} size={size} live wake hello />
      ))}
      <Chip onClick={() => setTurn(turn + 1)}>wake and hello</Chip>
      {(Object.keys(GESTURE_MS) as FaceGesture[]).map((gesture) => (
        <Chip key={gesture} onClick={() => faceBus.emit({ kind: 'gesture', gesture })}>
          {gesture}
        </Chip>
      ))}
    </KitRow>
  );
}

/**
 * The face's props are spread before `size`, `doneAt` and `live`, so these three win over whatever
 * a caller passes.
 */
function Faces({ name, ...face }: AgentMarkProps & { name: string }): ReactNode {
  // The function itself is passed, so React calls it once on mounting. All sizes share this moment
  // as `doneAt`, and it stays the same through later renders.
  const [shownAt] = useState(Date.now);
  return (
    <figure className="kit-faces">
      <div>
        {SIZES.map((size) => (
          <AgentMark key={size} {...face} size={size} doneAt={shownAt} live />
        ))}
      </div>
      <figcaption>{name}</figcaption>
    </figure>
  );
}
