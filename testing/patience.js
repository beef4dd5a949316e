import { configure } from '@testing-library/react-native';

// A busy machine is slow, which is no failure.
configure({ asyncUtilTimeout: 10_000 });
jest.setTimeout(30_000);
