/** Whether controls are of drawn glass. Elsewhere the style sheet gives them their look, which costs the processor less. */
export const drawsGlass = (): boolean => window.zelu?.app.platform === 'darwin' && window.zelu.app.hasGraphicsCard;
