// The class strip, for the header of the responses screen.
import type { ReactNode } from 'react';
import type { ResponsesReading } from '../../responses/screen/reading.ts';
import { ResponsesClassStrip } from './responses-class-strip.tsx';

export function ClassStripPart({ reading: { scope, facts } }: { reading: ResponsesReading }): ReactNode {
  return (
    <ResponsesClassStrip
      pageId={scope.id}
      canGive={facts.mayGiveToClass}
      title={facts.pageName}
      collects={facts.forms.length > 0}
    />
  );
}
