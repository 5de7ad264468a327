// What a tool of the staff shows to everybody else: that there is nothing here.
import type { ReactNode } from 'react';
import './not-found-page.css';

export function NotFoundPage(): ReactNode {
  return (
    <main className="gr-not-found">
      <h1>Not found</h1>
      <p>This page does not exist.</p>
      <a href="/">Go home</a>
    </main>
  );
}
