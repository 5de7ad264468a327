// The answers that people have given, over whatever is on screen.
import { type ReactNode, useMemo } from 'react';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { PublishAnalytics } from '../../publishing/responses/publish-analytics.tsx';
import { loopPageOf } from './loop-page.ts';
import { onCreatePages, onPublish } from './pages-from-answers.ts';
import type { ResponsesView } from './responses-view.ts';

export function ResponsesScreen({ about, onClose }: OverlayProps<ResponsesView>): ReactNode {
  const type = about.type;
  const id = type === 'empty' ? '' : about.id;
  const filePath = 'filePath' in about ? about.filePath : undefined;
  const host = useMemo(
    () => ({
      ...{ filePath, onClose },
      ...(type === 'page' && { onPublish, onCreatePages, loopPage: loopPageOf(id, filePath) }),
    }),
    [filePath, type, id, onClose],
  );
  const scope = useMemo(() => (type === 'empty' ? null : { type, id }), [type, id]);
  return scope && <PublishAnalytics key={`${type}:${id}`} scope={scope} host={host} />;
}
