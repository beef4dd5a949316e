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
 * The `screenLayout` of all passenger navigators. If a screen fails to render, the error page
 * replaces only that screen, and a retry renders it again at the same address.
 */
export const withScreenBoundary = ({ children }: { children: ReactElement }) => (
  <ScreenBoundary>{children}</ScreenBoundary>
);
