import type { ComponentType } from 'react';
import { CaptureCardRenderer } from '../../captures/capture-card.tsx';
import { ListeningRecapCardRenderer, ListeningSummaryCardRenderer } from '../../recaps/cards/recap-card.tsx';
import { TaskCardRenderer } from '../../tasks/task-card.tsx';
import { TodoCardRenderer } from '../../todos/todo-card.tsx';
import type { CardRendererProps } from './card-context.ts';
import { ConnectorCardRenderer } from './typed/connector-card.tsx';
import {
  AlertCardRenderer,
  MeetingCardRenderer,
  MessageCardRenderer,
  StatusCardRenderer,
  WeatherCardRenderer,
} from './typed/report-cards.tsx';
import { ResearchCardRenderer } from './typed/research-card.tsx';
import { SidekickCardRenderer } from './typed/routine-card.tsx';
import { AudioResourceCardRenderer, SuggestionCardRenderer, TopicCardRenderer } from './typed/text-cards.tsx';

/** The card types with a look of their own. */
export const SEMANTIC_CARD_RENDERERS: Readonly<Record<string, ComponentType<CardRendererProps>>> = {
  AlertCard: AlertCardRenderer,
  AudioCard: AudioResourceCardRenderer,
  CaptureCard: CaptureCardRenderer,
  ConnectorCard: ConnectorCardRenderer,
  ListeningRecapCard: ListeningRecapCardRenderer,
  ListeningSummaryCard: ListeningSummaryCardRenderer,
  MeetingCard: MeetingCardRenderer,
  MessageCard: MessageCardRenderer,
  ResearchCard: ResearchCardRenderer,
  SidekickCard: SidekickCardRenderer,
  StatusCard: StatusCardRenderer,
  SuggestionCard: SuggestionCardRenderer,
  TaskCard: TaskCardRenderer,
  TodoCard: TodoCardRenderer,
  TopicCard: TopicCardRenderer,
  WeatherCard: WeatherCardRenderer,
};
