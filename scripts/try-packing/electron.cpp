// In the place of Electron's program: it has the fuses that a release sets, all of them the wrong way round.
__attribute__((used)) volatile char fuses[] = "dL7pKGdnNz796PbbjQWNKmHXBZaB9tsX\x01\x08" "10110001";

int main() { return fuses[0] == 0; }
