// From the wish to give a page to a class to its code on the wall.
import { type ReactNode, useState } from 'react';
import type { Assignment } from '#shared/service/classes.ts';
import { type GiveToClassRequest, PUBLISH_CHANGED_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { type GiveToClassHost, GiveToClassSheet } from './give-to-class-sheet.tsx';
import { pageWasGiven } from './given-pages.ts';
import { ProjectorScreen } from './projector-screen.tsx';

/**
 * Shows the sheet until an assignment id is known, then the projector screen for that assignment.
 * The id is that of the assignment just made in the sheet, or else the one in the request. A
 * request that brings an id skips the sheet, and the projector then starts without initial data.
 */
export interface GiveToClassScreenProps {
  request: GiveToClassRequest;
  host: GiveToClassHost;
  onClose(): void;
}

export function GiveToClassScreen({ request, host, onClose }: GiveToClassScreenProps): ReactNode {
  const [given, setGiven] = useState<Assignment | null>(null);
  const id = given?.id ?? request.assignmentId;
  if (id)
    return <ProjectorScreen assignmentId={id} initial={given} pageTitle={request.title} onClose={onClose} />;
  const onAssigned = (assignment: Assignment): void => {
    setGiven(assignment);
    // A mounted class strip depends on this count and reads its assignments again.
    pageWasGiven();
    sendWindowEvent(PUBLISH_CHANGED_EVENT);
  };
  return <GiveToClassSheet request={request} host={host} onAssigned={onAssigned} onClose={onClose} />;
}
