// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { Switch } from './controls/switch.tsx';
import { usePressGuard } from './press-guard.ts';

const List = ({ onPress }: { onPress: (id: string) => void }) => (
  <div {...usePressGuard((target) => target.closest('[role=switch]')?.id)}>
    {['first', 'next'].map((id) => (
      <Switch key={id} id={id} label={id} checked onChange={() => onPress(id)} />
    ))}
  </div>
);

it('keeps a press from the switch that has come under the resting pointer', () => {
  const pressed: string[] = [];
  render(<List onPress={(id) => pressed.push(id)} />);
  const press = (name: string, detail = 1) => fireEvent.click(screen.getByRole('switch', { name }), { detail, clientX: 50, clientY: 50 });
  const move = (clientX: number) => fireEvent.mouseMove(screen.getByRole('switch', { name: 'next' }), { clientX, clientY: 50 });
  press('first');
  move(53);
  press('next');
  expect(pressed).toEqual(['first']);
  press('next', 0);
  press('first');
  move(90);
  press('next');
  expect(pressed).toEqual(['first', 'next', 'first', 'next']);
});
