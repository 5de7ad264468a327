// Notes that the person has looked at the open document, once each time that it is opened.
import { useEffect } from 'react';
import { recordView } from './activity-dialog.tsx';

export function PageView({ pageId }: { pageId: string }): null {
  useEffect(() => void recordView(pageId), [pageId]);
  return null;
}
