import type { ServiceContext } from '../context.ts';

/** The dictionary gets the names that the user gives to speakers: whoever was heard once will be spoken of again. */
export function speakerNames({ speakers, dictionary }: Pick<ServiceContext, 'speakers' | 'dictionary'>): void {
  speakers.onNamed((session) => {
    const { bySpeaker, byParagraph } = speakers.names(session);
    dictionary.learn(
      session.account,
      [...bySpeaker.values(), ...byParagraph.values()].map(({ name }) => name),
    );
  });
}
