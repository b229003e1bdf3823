// The developers' tools in one program; ./dev calls it.
int main() { return 2; }
