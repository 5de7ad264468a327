// The features whose use is counted. A report of anything else is dropped.

export const FEATURES = [
  'ai.folder_agent',
  'ai.panel_prompt',
  'assignment.class_created',
  'assignment.closed',
  'assignment.link_copied',
  'assignment.message_copied',
  'assignment.pick',
  'course.schedule_cleared',
  'course.schedule_set',
  'deck.template_apply',
  'editor.preview',
  'format.align',
  'format.color',
  'format.font_size',
  'format.list',
  'format.text_style',
  'media.delete',
  'media.insert',
  'media.upload',
  'publish.analytics_toggle',
  'publish.commenting_toggle',
  'publish.unpublish',
  'share.invite',
  'template.pick',
  'version.restore',
] as const;

/**
 * A union of the ids themselves, thanks to `as const`; with plain strings a misspelt id would
 * compile.
 */
export type Feature = (typeof FEATURES)[number];

/**
 * Types are gone at run time, so trackFeature asks here before it counts. The match is exact, case
 * included.
 */
export function isFeature(id: string): id is Feature {
  return (FEATURES as readonly string[]).includes(id);
}
