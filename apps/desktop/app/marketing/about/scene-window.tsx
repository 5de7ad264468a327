// What the still pictures of the app are drawn with. Screen readers pass them by: the words beside them say the same.
import type { ReactNode } from 'react';
import './scenes.css';

export interface SceneWindowProps {
  title: ReactNode;
  testId?: string;
  children: ReactNode;
}

export function SceneWindow({ title, testId, children }: SceneWindowProps): ReactNode {
  return (
    <div className="ab-scene" data-testid={testId} aria-hidden="true">
      <div className="ab-window">
        <div className="ab-bar">
          <i />
          <i />
          <i />
          <span dir="auto">{title}</span>
        </div>
        <div className="ab-paper">{children}</div>
      </div>
    </div>
  );
}

/** A line icon of 24 units around the paths that it is given. */
export function Ico({ children }: { children: ReactNode }): ReactNode {
  return (
    <svg
      className="ab-icon"
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={1.9}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      {children}
    </svg>
  );
}

/** The sign on the Tab key, in 16 units. */
export function TabGlyph(): ReactNode {
  return (
    <svg
      className="ab-icon"
      viewBox="0 0 16 16"
      fill="none"
      stroke="currentColor"
      strokeWidth={1.5}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d="M2 8h9M7.5 4.5 11 8l-3.5 3.5M14 4v8" />
    </svg>
  );
}
