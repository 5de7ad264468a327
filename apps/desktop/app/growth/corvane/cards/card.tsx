// What all cards of the ad agent stand in.
import type { CSSProperties, ReactNode } from 'react';
import type { AdNetwork } from '#shared/service/growth/corvane.ts';
import './cards.css';

export const NETWORK_NAMES: Readonly<Record<AdNetwork, string>> = { google: 'Google', meta: 'Meta' };

export interface CardProps {
  title: string;
  /** How it stands. */
  status?: ReactNode;
  /** Its place in the answer: one comes after the other. */
  index: number;
  children: ReactNode;
}

export function Card({ title, status, index, children }: CardProps): ReactNode {
  return (
    <section className="cv-card" style={{ '--i': index } as CSSProperties}>
      <header>
        <h3 dir="auto">{title}</h3>
        {status}
      </header>
      {children}
    </section>
  );
}
