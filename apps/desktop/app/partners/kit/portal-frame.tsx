// A programme's page around what the service knows of the person there. Whoever has no account is led to one first.
//
//   const me = useOwnRecord('GET /contractor/me');
//   <PortalFrame title={title} me={me} shown={status}>{({ application, contractor }) => …}</PortalFrame>
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { leaveFor, signInAddress, signUpAddress } from '../../accounts/gates/gate-ways.ts';
import { useBranding } from '../../core/account/branding.ts';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { ApiError } from '../../core/service/api-client.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { type AnswerOf, ask } from '../../core/service/ask.ts';
import { type Answer, useAnswer } from '../../core/service/use-answer.ts';
import { useBeginAnew } from '../../core/session/begin-anew.ts';
import { ProgramPageHeader } from './program-page-header.tsx';
import { partnerRequest } from './requests.ts';

export type OwnRecord = 'GET /affiliate/me' | 'GET /ambassador/me' | 'GET /contractor/me';

/** `again()` reads it anew, after each change that was sent. */
export function useOwnRecord<Route extends OwnRecord>(route: Route): Answer<AnswerOf<Route>> {
  return useAnswer<AnswerOf<Route>>(
    'partner',
    route,
    async (signal) => {
      try {
        return (await ask<OwnRecord>(route, {}, { ...partnerRequest, signal })) as AnswerOf<Route>;
      } catch (failure) {
        const address = wayToAccount(failure);
        if (!address) throw failure;
        leaveFor(address);
        // The page shows what it has until it is left.
        throw new DOMException('The person makes an account first', 'AbortError');
      }
    },
    apiErr,
  );
}

export interface PortalFrameProps<Me> {
  title: string;
  me: Answer<Me>;
  /** Names what stands there, such as how an application stands. */
  shown: string | undefined;
  children(me: Me): ReactNode;
}

export function PortalFrame<Me>({ title, me, shown, children }: PortalFrameProps<Me>): ReactNode {
  const { name } = useBranding();
  const view = useKeyboardView(shown);
  useBeginAnew();
  useEffect(() => {
    document.title = `${title} · ${name}`;
  }, [title, name]);
  return (
    <div className="pk-page">
      <ProgramPageHeader />
      <main className="pk-main">
        <h1>{title}</h1>
        <Unread {...me} />
        <div ref={view} className="pk-view" tabIndex={-1}>
          {me.answer === undefined ? !me.failure && <Skeleton h={320} /> : children(me.answer)}
        </div>
      </main>
    </div>
  );
}

/** When something else comes in the place of what had the keyboard, such as a pressed link, that has it. */
function useKeyboardView(shown: string | undefined): RefObject<HTMLDivElement | null> {
  const view = useRef<HTMLDivElement>(null);
  const lastShown = useRef<string>(undefined);
  useLayoutEffect(() => {
    const isNext = lastShown.current !== undefined && lastShown.current !== shown;
    if (isNext && document.activeElement === document.body) view.current?.focus({ preventScroll: true });
    lastShown.current = shown;
  }, [shown]);
  return view;
}

function wayToAccount(failure: unknown): string | null {
  if (!(failure instanceof ApiError)) return null;
  if (failure.status === 401) return signInAddress();
  return Object(failure.data).error === 'GUEST' ? signUpAddress() : null;
}
