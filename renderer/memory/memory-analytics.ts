export const trackMemorySkillOpened = (_id: string, _data: unknown) => {};
export const trackMemorySkillUsed = (_id: string) => {};
