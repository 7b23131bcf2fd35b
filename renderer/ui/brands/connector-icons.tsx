import type { ComponentType } from 'react';
import {
  type SimpleIcon,
  siAirtable,
  siAsana,
  siBitbucket,
  siCalendly,
  siCanvas,
  siDiscord,
  siElevenlabs,
  siFigma,
  siGithub,
  siGmail,
  siGooglecalendar,
  siGoogledocs,
  siGoogledrive,
  siGooglemaps,
  siGooglesheets,
  siGoogleslides,
  siGoogletasks,
  siHubspot,
  siJira,
  siLinear,
  siNotion,
  siPerplexity,
  siReddit,
  siSentry,
  siShopify,
  siSnowflake,
  siSupabase,
  siTelegram,
  siX,
  siYcombinator,
  siYoutube,
} from 'simple-icons';
import * as drawn from './drawn-glyphs.tsx';
import { IconSvg } from './icon-svg.tsx';

/** The mark of each service that can be connected, found by any of the names that servers have for it. */

/** It fills the place where it stands, and takes no properties. */
export type BrandGlyph = ComponentType;

/** Marks that are almost black take the colour of the text: they must be seen on a dark ground too. */
const isAlmostBlack = (hex: string) => /^(000000|181717|362D59)$/.test(hex);

const brand =
  ({ path, hex }: SimpleIcon): BrandGlyph =>
  () => (
    <IconSvg color={isAlmostBlack(hex) ? 'currentColor' : `#${hex}`}>
      <path d={path} />
    </IconSvg>
  );

/** Each glyph by its key, with the names that lead to it. */
const BRANDS: readonly (readonly [key: string, names: string, glyph: BrandGlyph])[] = [
  ['applecalendar', 'apple_calendar applecalendar', drawn.AppleCalendarIcon],
  ['gmail', 'gmail google_mail googlemail', brand(siGmail)],
  ['googlemaps', 'google_maps googlemaps maps', brand(siGooglemaps)],
  ['googlecalendar', 'google_calendar googlecalendar calendar', brand(siGooglecalendar)],
  ['googledocs', 'google_docs googledocs docs', brand(siGoogledocs)],
  ['googledrive', 'google_drive googledrive drive', brand(siGoogledrive)],
  ['googleslides', 'google_slides googleslides slides', brand(siGoogleslides)],
  ['googlesheets', 'google_sheets googlesheets sheets', brand(siGooglesheets)],
  ['googletasks', 'google_tasks googletasks tasks', brand(siGoogletasks)],
  ['airtable', 'airtable', brand(siAirtable)],
  ['asana', 'asana', brand(siAsana)],
  ['bitbucket', 'bitbucket', brand(siBitbucket)],
  ['cal', 'cal cal_com', drawn.CalIcon],
  ['calendly', 'calendly', brand(siCalendly)],
  ['canvas', 'canvas', brand(siCanvas)],
  ['codeinterpreter', 'code_interpreter codeinterpreter', drawn.CodeInterpreterIcon],
  ['composio', 'composio composio_search', drawn.ComposioIcon],
  ['docusign', 'docusign docu_sign', drawn.DocuSignIcon],
  ['discord', 'discord discord_bot discordbot', brand(siDiscord)],
  ['elevenlabs', 'elevenlabs eleven_labs', brand(siElevenlabs)],
  ['exa', 'exa exa_ai', drawn.ExaIcon],
  ['figma', 'figma', brand(siFigma)],
  ['firecrawl', 'firecrawl', drawn.FirecrawlIcon],
  ['github', 'github', brand(siGithub)],
  ['hubspot', 'hubspot', brand(siHubspot)],
  ['jira', 'jira', brand(siJira)],
  ['linkedin', 'linkedin', drawn.LinkedInIcon],
  ['linear', 'linear', brand(siLinear)],
  ['microsoftteams', 'microsoft_teams microsoftteams teams', drawn.MicrosoftTeamsIcon],
  ['notion', 'notion', brand(siNotion)],
  ['onedrive', 'microsoft_onedrive microsoftonedrive one_drive onedrive', drawn.OneDriveIcon],
  ['outlook', 'outlook microsoft_outlook microsoftofficeoutlook', drawn.OutlookIcon],
  ['peopledatalabs', 'people_data_labs peopledatalabs', drawn.PeopleDataLabsIcon],
  ['perplexity', 'perplexity perplexity_ai', brand(siPerplexity)],
  ['reddit', 'reddit', brand(siReddit)],
  ['salesforce', 'salesforce', drawn.SalesforceIcon],
  ['serpapi', 'serpapi serp_api', drawn.SerpApiIcon],
  ['sentry', 'sentry', brand(siSentry)],
  ['shopify', 'shopify', brand(siShopify)],
  ['slack', 'slack slackbot', drawn.SlackIcon],
  ['snowflake', 'snowflake', brand(siSnowflake)],
  ['supabase', 'supabase', brand(siSupabase)],
  ['tavily', 'tavily', drawn.TavilyIcon],
  ['telegram', 'telegram', brand(siTelegram)],
  ['wrike', 'wrike', drawn.WrikeIcon],
  ['x', 'twitter x', brand(siX)],
  ['ycombinator', 'hacker_news hackernews y_combinator ycombinator', brand(siYcombinator)],
  ['youtube', 'youtube', brand(siYoutube)],
];

export const CONNECTOR_ICONS: ReadonlyMap<string, BrandGlyph> = new Map(BRANDS.map(([key, , glyph]) => [key, glyph]));

/** Normalised names with the keys of their glyphs. */
export const ICON_ALIASES: ReadonlyMap<string, string> = new Map(
  BRANDS.flatMap(([key, names]) => names.split(' ').map((name) => [name, key] as const)),
);

/** "Cal.com" gives "cal_com", and "Notion+" "notionplus". */
export function normalizeSettingsKey(value: string): string {
  return value
    .trim()
    .toLowerCase()
    .replaceAll('+', 'plus')
    .replace(/[^a-z\d]+/g, '_')
    .replace(/^_|_$/g, '');
}

/** The glyph of a connector whose logo is missing. Nothing where it is unknown: each caller has a fallback of its own. */
export function connectorBrandIcon(name: string, displayName = ''): BrandGlyph | undefined {
  const key = ICON_ALIASES.get(normalizeSettingsKey(name)) ?? ICON_ALIASES.get(normalizeSettingsKey(displayName));
  return key === undefined ? undefined : CONNECTOR_ICONS.get(key);
}
