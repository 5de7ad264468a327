// The screens of the application. Each is loaded when it is first opened; one without a line here has no door.
import { lazy } from 'react';

export const EditorScreen = lazy(() => import('./shell/open-page/editor-screen.tsx'));
export const DriveScreen = lazy(() => import('./shell/files/drive-screen.tsx'));
