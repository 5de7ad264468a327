// The networks on which ambassadors may be known, in the order of the form.

export interface Social {
  /** As the application keeps it. */
  key: string;
  name: string;
}

export const SOCIALS: readonly Social[] = [
  { key: 'instagram', name: 'Instagram' },
  { key: 'youtube', name: 'YouTube' },
  { key: 'tiktok', name: 'TikTok' },
  { key: 'linkedin', name: 'LinkedIn' },
  { key: 'facebook', name: 'Facebook' },
  { key: 'x', name: 'X' },
];
