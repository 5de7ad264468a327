// What the public home shows of the program between the pages of others, and at its end. Each part is made as somebody comes
// near; until then its room is kept free.
import { type ComponentType, type ReactNode, type RefObject, useState } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { useNearOnce } from '../motion/near-once.ts';
import './showcases.css';

const ChatShowcase = lazyNamed(
  () => import('../chat-showcase/chat-showcase.tsx'),
  'ChatShowcase',
  () => <div className="hi-room" data-for="chat" />,
);
const IdentitySections = lazyNamed(
  () => import('./identity-sections.tsx'),
  'IdentitySections',
  () => <div className="hi-room" data-for="identity" />,
);
const IdentityClose = lazyNamed(() => import('./identity-close.tsx'), 'IdentityClose');
const FilmDoor = lazyNamed(() => import('../film/film-door.tsx'), 'FilmDoor');

interface HomeProps {
  /** What scrolls. */
  scroller: RefObject<HTMLElement | null>;
}

export function HomeShowcases({ scroller }: HomeProps): ReactNode {
  return (
    <>
      <Nearing room="chat" scroller={scroller} Section={ChatShowcase} />
      <Nearing room="identity" scroller={scroller} Section={IdentitySections} />
    </>
  );
}

export function HomeEnd({ scroller }: HomeProps): ReactNode {
  return (
    <>
      <FilmDoor />
      <Nearing scroller={scroller} Section={Closing} />
    </>
  );
}

/** Whoever has an account goes from there into the app. */
function Closing(): ReactNode {
  return <IdentityClose ctaHref="/signup" />;
}

interface NearingProps extends HomeProps {
  room?: 'chat' | 'identity';
  Section: ComponentType;
}

function Nearing({ room, scroller, Section }: NearingProps): ReactNode {
  const [box, setBox] = useState<HTMLDivElement | null>(null);
  const isNear = useNearOnce(box, scroller.current);
  return (
    <div ref={setBox} className="fd-section">
      {isNear ? <Section /> : <div className="hi-room" data-for={room} />}
    </div>
  );
}
