// Kinds of paper that people call by each other's names: who asks for the ticket wants the boarding pass, too.

const KINDRED: readonly string[][] = [
  'flight-ticket boarding-pass itinerary',
  'insurance-policy health-insurance home-insurance car-insurance travel-insurance',
  'medical-record lab-results prescription medical-imaging sick-note',
  'invoice receipt utility-bill electric-bill water-bill gas-bill internet-bill phone-bill medical-bill',
  'contract lease employment-contract nda',
  'bank-statement card-statement savings-book',
  'tax-return tax-certificate w2 1099',
  'id-card residence-permit social-security-card',
  'vehicle-registration vehicle-title vehicle-inspection',
].map((families) => families.split(' '));

/** Those that may be meant by a family, without itself. */
export function kindredOf(family: string): string[] {
  return KINDRED.flatMap((group) => (group.includes(family) ? group.filter((one) => one !== family) : []));
}
