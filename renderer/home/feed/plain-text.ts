import { decodeHTMLStrict } from 'entities';
import { lexer, type Token, type Tokens } from 'marked';

/** Markdown where there is no room for its form: the words, on one line. */

export const forYouMarkdownText = (markdown: string): string => textOf(lexer(markdown), ' ').replace(/\s+/g, ' ').trim();

export function tokenText(token: Token): string {
  switch (token.type) {
    case 'html':
    case 'def':
    case 'hr':
      return '';
    case 'space':
    case 'br':
      return ' ';
    case 'list':
      return textOf((token as Tokens.List).items, ' ');
    case 'table': {
      const { header, rows } = token as Tokens.Table;
      return [header, ...rows].map(rowText).join(' ');
    }
    case 'code':
    case 'codespan':
      return token.text;
  }
  if ('tokens' in token && token.tokens) return textOf(token.tokens, token.type === 'blockquote' || token.type === 'list_item' ? ' ' : '');
  return 'text' in token ? decodeHTMLStrict(token.text) : '';
}

const textOf = (tokens: readonly Token[], separator: string): string => tokens.map(tokenText).join(separator);

const rowText = (cells: readonly Tokens.TableCell[]): string => cells.map(({ tokens }) => textOf(tokens, '')).join(' ');
