/** What people call an app that is known by a name such as "google_calendar". */
export function connectorName(slug: string): string {
  return slug
    .replace(/^google_?(?=.)/, 'google ')
    .split(/[\s_-]+/)
    .filter(Boolean)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ');
}
