import { Icon } from './Icon';

interface Props {
  isOn: boolean;
  size: number;
  color: string;
}

/** Shows whether the row that it is on is switched on. */
export const SwitchIcon = ({ isOn, size, color }: Props) => (
  <Icon
    name={isOn ? 'toggle' : 'toggle-outline'}
    size={size}
    color={color}
    // Both icons have their knob on the right, which means "on".
    style={!isOn && { transform: [{ scaleX: -1 }] }}
  />
);
