import { configure } from '@testing-library/react-native';

// A busy machine is slow, not wrong.
configure({ asyncUtilTimeout: 10_000 });
jest.setTimeout(30_000);
