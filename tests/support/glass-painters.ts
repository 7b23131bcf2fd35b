/** What a test of the light on glass needs in its page. */
export * from '../../renderer/glass/material/constants.ts';
export * from '../../renderer/glass/material/geometry.ts';
export * from '../../renderer/glass/paint/glass-optics-gpu.ts';
export * from '../../renderer/glass/paint/liquid-glass-button.ts';
