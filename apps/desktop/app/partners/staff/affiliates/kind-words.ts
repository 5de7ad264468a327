/*
 * Puts an application's program and type into words; whatever isn't DISTRIBUTOR or ORGANIZATION
 * reads as 'Affiliate' or 'person'.
 */
import type { AffiliateApplication } from '#shared/service/partners/affiliates.ts';

/** "Affiliate, organisation" */
export function kindWords({ programKind, type }: Pick<AffiliateApplication, 'programKind' | 'type'>): string {
  const program = programKind === 'DISTRIBUTOR' ? 'Distributor' : 'Affiliate';
  return `${program}, ${type === 'ORGANIZATION' ? 'organisation' : 'person'}`;
}
