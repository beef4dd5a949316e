import { Component, type ReactElement, type ReactNode } from 'react';

import { PassengerScreenError } from './PassengerScreenError';

interface State {
  failure?: { error: Error };
}

class ScreenBoundary extends Component<{ children: ReactNode }, State> {
  override state: State = {};

  static getDerivedStateFromError = (error: Error): State => ({ failure: { error } });

  retry = () => new Promise<void>((done) => this.setState({ failure: undefined }, done));

  override render() {
    const { failure } = this.state;
    if (!failure) return this.props.children;
    return <PassengerScreenError error={failure.error} retry={this.retry} />;
  }
}

/**
 * The `screenLayout` of every passenger's navigator: a screen that fails to draw gives way to the error
 * screen alone, and another try draws the same screen at the same address.
 */
export const withScreenBoundary = ({ children }: { children: ReactElement }) => (
  <ScreenBoundary>{children}</ScreenBoundary>
);
